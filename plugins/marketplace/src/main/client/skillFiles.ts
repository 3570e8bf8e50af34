import { readFile } from 'node:fs/promises';
import { parse } from 'yaml';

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
  const described = frontMatterDescription(content);
  if (described !== undefined || location === 'builtin') return described;
  return frontMatterDescription(await readFile(location, 'utf8').catch(() => undefined));
}

export function frontMatterDescription(text: string | null | undefined): string | undefined {
  const [, head] = FRONT_MATTER.exec(text ?? '') ?? [];
  if (head === undefined) return undefined;
  try {
    const { description } = (parse(head) ?? {}) as { description?: unknown };
    return (typeof description === 'string' && description.trim()) || undefined;
  } catch {
    return undefined;
  }
}
