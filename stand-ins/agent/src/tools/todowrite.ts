import { z } from 'zod';
import { defineTool } from './tool';

export const todowriteTool = defineTool({
  name: 'todowrite',
  description: 'Keeps the list of what is to be done, so that the user sees how far the work is. Send the whole list.',
  input: z.object({
    todos: z.array(
      z.object({
        content: z.string().min(1).describe('What is to be done'),
        status: z.enum(['pending', 'in_progress', 'completed', 'cancelled']),
        priority: z.enum(['high', 'medium', 'low']).optional(),
      }),
    ),
  }),
  run: async ({ todos }, context) => {
    await context.require({ permission: 'todowrite', patterns: ['*'], always: ['*'] });
    const open = todos.filter(({ status }) => status !== 'completed' && status !== 'cancelled').length;
    return { output: `${open} open, ${todos.length - open} done.`, metadata: { todos } };
  },
});
