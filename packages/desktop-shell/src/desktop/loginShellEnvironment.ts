/** The variables of the person's login shell. A program started from a menu has only a few of them. */
export async function loginShellEnvironment(): Promise<Readonly<Record<string, string>>> {
  const { shellEnv } = await import('shell-env');
  return shellEnv();
}
