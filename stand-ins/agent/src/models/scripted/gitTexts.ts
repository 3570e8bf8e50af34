/** The lines below a heading of the prompt, up to the next empty line. */
function linesBelow(prompt: string, heading: string): string[] {
  const [, text = ''] = new RegExp(`^${heading}:\\n((?:.+\\n?)*)`, 'm').exec(prompt) ?? [];
  return text.split('\n').filter((line) => line !== '');
}

const nameSome = (names: readonly string[]) =>
  names.length > 3 ? `${names.slice(0, 2).join(', ')} and ${names.length - 2} other files` : names.join(', ');

/** Answers a request for the text of a commit or of a pull request with what really changed; else undefined. */
export function gitTextFor(prompt: string): Record<string, string> | undefined {
  if (prompt.startsWith('Write a commit subject')) {
    const files = linesBelow(prompt, 'Status').map((line) => {
      const path = line.slice(3).split(' -> ').at(-1) ?? '';
      return path.replace(/^"|"$/g, '').split('/').at(-1) ?? path;
    });
    return { message: `Update ${nameSome(files) || 'the repository'}` };
  }
  if (prompt.startsWith('Create a pull request')) {
    const commits = linesBelow(prompt, 'Commits').map((line) => line.replace(/^[0-9a-f]+ /, ''));
    const summary = commits.map((subject) => `- ${subject}`).join('\n');
    return { title: commits.at(-1) ?? 'Changes', body: `## Summary\n${summary}\n\n## Testing\n- Not run` };
  }
  return undefined;
}
