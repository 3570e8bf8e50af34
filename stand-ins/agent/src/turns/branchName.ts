import type { ResolvedModel } from '../models/Providers';
import { SCRIPTED_PROVIDER } from '../models/Providers';

const LONGEST_NAME = 50;
const FILLER = new Set(
  'a an and are as at be by can could do for from i in is it me my of on or please so that the this to we with you'.split(
    ' ',
  ),
);

/** A name for the branch on which a task is worked on, or none when the prompt has no words for one. */
export async function branchNameFor(
  prompt: string,
  model: ResolvedModel | undefined,
  signal: AbortSignal,
): Promise<{ branch?: string }> {
  const words = model && model.providerID !== SCRIPTED_PROVIDER ? await askFor(prompt, model, signal) : prompt;
  const branch = toBranchName(words);
  return branch === '' ? {} : { branch };
}

async function askFor(prompt: string, model: ResolvedModel, signal: AbortSignal): Promise<string> {
  let answer = '';
  const request = {
    system: 'Name a git branch for the task: two to five English words in lower case, joined by dashes. Only the name.',
    conversation: [{ role: 'user' as const, content: [{ type: 'text' as const, text: prompt }] }],
    tools: [],
    mustCallTool: false,
    attempt: 1,
    signal,
  };
  for await (const chunk of model.stream(request)) if (chunk.type === 'text') answer += chunk.text;
  return answer.trim().split('\n')[0] ?? '';
}

function toBranchName(text: string): string {
  const words = text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f']/g, '')
    .toLowerCase()
    .split(/[^a-z0-9]+/)
    .filter((word) => word !== '' && !FILLER.has(word));
  let name = '';
  for (const word of words.slice(0, 6)) {
    if (name.length + word.length >= LONGEST_NAME) break;
    name += name === '' ? word : `-${word}`;
  }
  return name;
}
