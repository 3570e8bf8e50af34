import { readFile } from 'node:fs/promises';

interface Skill {
  /** The path of its file, or `builtin`. */
  location: string;
  description?: string | null | undefined;
  content?: string | null | undefined;
}

const FRONT_MATTER = /^---\r?\n([\s\S]*?)\r?\n---(?:\r?\n|$)/;

/** Skills that the agent finds in the folders of other programs. They are not the marketplace's to show. */
export const isCompatibilitySkill = ({ location }: Skill): boolean =>
  /(?:^|[/\\])\.(?:claude|agents)[/\\]skills(?:[/\\]|$)/.test(location);

/** What a skill says of itself, in its record or at the head of its text. */
export async function readSkillDescription({ description, content, location }: Skill): Promise<string | undefined> {
  if (description?.trim()) return description.trim();
  const described = await frontMatterDescription(content);
  if (described !== undefined || location === 'builtin') return described;
  return frontMatterDescription(await readFile(location, 'utf8').catch(() => undefined));
}

export async function frontMatterDescription(text: string | null | undefined): Promise<string | undefined> {
  const [, head] = FRONT_MATTER.exec(text ?? '') ?? [];
  if (head === undefined) return undefined;
  // Few starts of the program get here.
  const { parse } = await import('yaml');
  try {
    const { description } = (parse(head) ?? {}) as { description?: unknown };
    return (typeof description === 'string' && description.trim()) || undefined;
  } catch {
    return undefined;
  }
}
