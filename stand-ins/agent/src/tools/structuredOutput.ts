import type { Tool } from './tool';

export const STRUCTURED_OUTPUT = 'StructuredOutput';

/** Takes the answer of a prompt that asked for a record of a certain shape. */
export const structuredOutputTool = (
  schema: Record<string, unknown>,
  accept: (answer: Record<string, unknown>) => void,
): Tool => ({
  name: STRUCTURED_OUTPUT,
  description: 'Gives the final answer. Call it once, with everything that was asked for.',
  parameters: schema,
  permission: STRUCTURED_OUTPUT,
  takesTurns: false,
  run: async (answer) => {
    accept(answer);
    return { output: 'Answered.' };
  },
});
