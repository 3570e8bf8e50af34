/** The title that the agent server gives a fork of a chat. */
export function forkTitle(title: string): string {
  const [, base, number] = /^(.+) \(fork #(\d+)\)$/s.exec(title) ?? [];
  return base === undefined ? `${title} (fork #1)` : `${base} (fork #${Number(number) + 1})`;
}

/** Tells the agent of a fork where it now works. */
export const forkHandoffReminder = (directory: string): string =>
  [
    '<system-reminder>',
    'This session was forked from an existing session in the current repository or worktree.',
    `Use this as the current working directory: ${directory}`,
    'For this fork, this location supersedes any earlier repository or worktree location retained in the copied context.',
    'The prior conversation context was retained intentionally.',
    'The user may continue the same task, explore an alternative approach, or provide new instructions.',
    "Follow the user's next instruction as the direction for this fork, using retained context when relevant.",
    '</system-reminder>',
  ].join('\n');
