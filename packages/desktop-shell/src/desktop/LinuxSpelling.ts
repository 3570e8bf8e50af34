import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';
import type { Spelling } from '../DesktopShell';

/** The system's spell checkers speak one language; either will do. */
const CHECKERS = ['aspell', 'hunspell'];
const MOST_SUGGESTIONS = 5;

export class LinuxSpelling implements Spelling {
  async suggest(word: string): Promise<string[] | undefined> {
    const answer = await ask(`^${word}\n`);
    // `*`, `+` and `-` stand for a known word, `#` for an unknown one that resembles none.
    const [, kind, suggestions = ''] = /^([&#]) [^\n:]*(?:: (.*))?$/m.exec(answer) ?? [];
    return kind ? suggestions.split(', ').filter(Boolean).slice(0, MOST_SUGGESTIONS) : undefined;
  }

  async learn(word: string): Promise<void> {
    await ask(`*${word}\n#\n`);
  }
}

/** What the first checker that works here answers; nothing when there is none, or none for the person's language. */
async function ask(lines: string): Promise<string> {
  for (const program of CHECKERS) {
    const answer = await run(program, lines);
    if (answer) return answer;
  }
  return '';
}

function run(program: string, lines: string): Promise<string> {
  return new Promise((resolve) => {
    const checker = spawn(program, ['-a'], { stdio: ['pipe', 'pipe', 'ignore'] });
    checker.on('error', () => resolve(''));
    checker.stdin.on('error', () => {}).end(lines);
    void text(checker.stdout).then(resolve, () => resolve(''));
  });
}
