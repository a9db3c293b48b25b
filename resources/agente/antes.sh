unset ANTHROPIC_API_KEY CLAUDE_CODE_MESSAGING_TOKEN # Read before each command of the agent: these are its own.
