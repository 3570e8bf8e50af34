import { z } from 'zod';
import { requirePlace, targetOf } from './paths';
import { readIfThere } from './changeFile';
import { defineTool } from './tool';

export const planExitTool = defineTool({
  name: 'plan_exit',
  description: 'Hands the finished plan to the user, who decides whether it is carried out.',
  input: z.object({ path: z.string().min(1).describe('Path of the plan file') }),
  run: async ({ path }, context) => {
    const target = targetOf(context.directory, path);
    await requirePlace(target, context, { onlyLooks: true });
    if ((await readIfThere(target.path)) === undefined) throw new Error(`There is no plan at ${target.name}.`);
    return {
      output: `The user has the plan, and may change it in the file. Read ${target.name} again before you go on with it.`,
      metadata: { plan: path },
    };
  },
});
