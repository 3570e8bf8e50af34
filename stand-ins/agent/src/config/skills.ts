/*
 * Collects skills from the subfolders of each configuration folder and takes their descriptions
 * from the front matter. Folders that can't be listed and subfolders without the file are passed
 * over, so one gap does not stop the rest.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { SkillRecord } from '@vorn/agent-client';
import { parse } from 'yaml';
import { readTextIfThere } from '../sessions/files';

const FRONT_MATTER = /^---\r?\n([\s\S]*?)\r?\n---(?:\r?\n|$)/;

export type Skill = SkillRecord & { content: string; folder: string };

/** The skills in `skills/<id>/SKILL.md` of the given configuration folders; a later folder wins. */
export function listSkills(configFolders: string[]): Skill[] {
  const skills = new Map<string, Skill>();
  for (const root of configFolders.map((folder) => join(folder, 'skills'))) {
    for (const id of foldersIn(root)) {
      const location = join(root, id, 'SKILL.md');
      const content = readTextIfThere(location);
      if (content !== undefined) {
        // An id that is known already keeps its position in the map and gets the new value.
        skills.set(id, { name: id, location, folder: join(root, id), content, ...descriptionIn(content) });
      }
    }
  }
  return [...skills.values()];
}

function foldersIn(root: string): string[] {
  try {
    return readdirSync(root).toSorted();
  } catch {
    return [];
  }
}

function descriptionIn(content: string): { description?: string } {
  const [, head] = FRONT_MATTER.exec(content) ?? [];
  if (head === undefined) return {};
  try {
    // Empty front matter parses to null, so taking it apart throws and leads to the fallback
    // below, which finds nothing either.
    const { description } = parse(head) as { description?: unknown };
    return typeof description === 'string' ? { description } : {};
  } catch {
    // People write a colon without quotes, as in "Use when: …".
    const [, description] = /^description:[ \t]*(\S.*)$/m.exec(head) ?? [];
    return description === undefined ? {} : { description: description.trimEnd() };
  }
}
