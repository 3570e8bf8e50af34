import type { PromptPart } from '@vorn/agent-client';
import { startOf } from '../cutText';

const LONGEST_TITLE = 60;

/** A session is called after the first thing that was said in it. */
export function titleOf(parts: PromptPart[]): string {
  const text = parts.flatMap((part) => (part.type === 'text' && !part.synthetic ? part.text : [])).join(' ');
  const [line = ''] = text.trim().split('\n');
  if (line.length <= LONGEST_TITLE) return line;
  const cut = startOf(line, LONGEST_TITLE);
  return `${startOf(cut, Math.max(cut.lastIndexOf(' '), LONGEST_TITLE / 2))}…`;
}
