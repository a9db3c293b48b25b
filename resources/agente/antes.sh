# Read before each command of the agent. These are its own:
unset ANTHROPIC_API_KEY CLAUDE_CODE_MESSAGING_TOKEN
# In a sandbox the home folder can't be written to, and without its cache npm installs nothing.
export npm_config_cache="${SANDBOX_RUNTIME:+$TMPDIR/npm}"
