import { z } from 'zod';
import type { Skill } from '../config/skills';
import { defineTool } from './tool';

export const skillTool = (skills: Skill[]) =>
  defineTool({
    name: 'skill',
    description: [
      'Reads the instructions of a skill. Do that before you work on something that a skill is made for:',
      ...skills.map(({ name, description = '' }) => `- ${name}: ${description}`),
    ].join('\n'),
    input: z.object({ name: z.string().min(1).describe('Name of the skill') }),
    run: async ({ name }, context) => {
      const skill = skills.find((candidate) => candidate.name === name);
      if (!skill)
        throw new Error(`There is no skill ${name}. There are: ${skills.map((each) => each.name).join(', ')}`);
      await context.require({ permission: 'skill', patterns: [name], always: [name] });
      return { output: `The files of this skill are in ${skill.folder}\n\n${skill.content}` };
    },
  });
