import { KernelError } from '@vorn/kernel';
import { MANAGED_BRANCH_PREFIX } from './pathIdentity';

const MAX_LENGTH = 60;

/**
 * A branch name made of free text, or an empty text when nothing usable remains. Only characters that git and the
 * file names of every system take are left.
 */
export function managedBranchName(text: string): string {
  const words = text
    .normalize('NFKD')
    .toLowerCase()
    .replace(new RegExp(`^${MANAGED_BRANCH_PREFIX}`), '')
    .replace(/[\u0300-\u036f'’]/g, '')
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, MAX_LENGTH)
    .replace(/^-+|-+$/g, '');
  return words && MANAGED_BRANCH_PREFIX + words;
}

/** The name itself when it is free, else the first free one with a number behind it. */
export function uniqueName(name: string, taken: ReadonlySet<string>): string {
  let candidate = name;
  for (let number = 2; taken.has(candidate); number++) candidate = `${name}-${number}`;
  return candidate;
}

const QUALITIES =
  'amber bold brave brisk calm clear clever crisp eager early fair fleet fresh gentle glad golden keen kind light lively lucid merry mild neat noble quick quiet ready sharp silver simple smart snug solid spry steady sunny swift tidy vivid warm wise'.split(
    ' ',
  );
const THINGS =
  'acorn alder anchor aspen badger beacon birch brook cedar cliff clover comet crane delta dune falcon fern finch fjord grove harbor heron island juniper lantern larch maple meadow otter pebble pine plover quartz raven reef ridge robin sparrow spruce summit thistle tide willow wren'.split(
    ' ',
  );

/** A short readable name such as "calm-otter" that is not taken. */
export function randomName(taken: ReadonlySet<string>, random: () => number): string {
  const pick = (words: string[]) => words[Math.floor(random() * words.length) % words.length];
  for (let attempt = 0; attempt < 20; attempt++) {
    const name = `${pick(QUALITIES)}-${pick(THINGS)}`;
    if (!taken.has(name)) return name;
  }
  return uniqueName(`${pick(QUALITIES)}-${pick(THINGS)}`, taken);
}

export const invalidBranchName = (name: string): KernelError =>
  new KernelError('VALIDATION', `"${name}" is not a valid branch name.`);
