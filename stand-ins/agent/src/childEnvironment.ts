/** What programs that the agent starts get to see: everything but its own settings, which hold passwords. */
export function childEnvironment(): Record<string, string> {
  const kept = Object.entries(process.env).filter(([name]) => !name.startsWith('VORN_'));
  return Object.fromEntries(kept) as Record<string, string>;
}
