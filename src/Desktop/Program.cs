if (args.Contains("--world-only"))
    return Larkfield.LocalWorld.WorldProgram.Run(args);
return 0;
