# Sourced before the .NET SDK is used. At its first start it would show a welcome and a warning about workloads, send
# reports, and install a certificate.
export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_GENERATE_ASPNET_CERTIFICATE=false \
  DOTNET_SKIP_WORKLOAD_INTEGRITY_CHECK=true
