# Sourced before the .NET SDK is used or the game started. What tools/setup.sh has fetched comes first.
tools="${BASH_SOURCE[0]%/*}/../build/tools"
[[ "$tools" == /* ]] || tools="$PWD/$tools"
PATH="$tools/dotnet:$tools/node/bin:$PATH"
# At its first start, the SDK would show a welcome and a warning about workloads, send reports, and install a certificate.
export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_GENERATE_ASPNET_CERTIFICATE=false \
  DOTNET_SKIP_WORKLOAD_INTEGRITY_CHECK=true
