/*
 * Derives a short branch name from a prompt. A model is asked for the words unless there is none
 * or it is the scripted one; then the prompt itself supplies them. Either text passes through the
 * same clean-up.
 */
import type { ResolvedModel } from '../models/Providers';
import { SCRIPTED_PROVIDER } from '../models/Providers';
import { askForLine } from './askForLine';

const NAME_BRANCH =
  'Name a git branch for the task: two to five English words in lower case, joined by dashes. Only the name.';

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
  const words =
    model && model.providerID !== SCRIPTED_PROVIDER
      ? await askForLine(model, { system: NAME_BRANCH, text: prompt, signal })
      : prompt;
  const branch = toBranchName(words);
  return branch === '' ? {} : { branch };
}

function toBranchName(text: string): string {
  // Decomposing first lets accents fall away, so "Café" becomes "cafe" instead of breaking at the
  // accent.
  const words = text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f']/g, '')
    .toLowerCase()
    .split(/[^a-z0-9]+/)
    .filter((word) => word !== '' && !FILLER.has(word));
  let name = '';
  for (const word of words.slice(0, 6)) {
    // The dash is not counted, but ">=" leaves room for it: 44 characters take a word of 5 and
    // make exactly 50.
    if (name.length + word.length >= LONGEST_NAME) break;
    name += name === '' ? word : `-${word}`;
  }
  return name;
}
