import { z } from 'zod';
import { PermissionRejectedError } from '../permissions/Permissions';
import type { Questions } from '../permissions/Questions';
import { defineTool } from './tool';

export const questionTool = (questions: Questions) =>
  defineTool({
    name: 'question',
    description: 'Asks the user one or more questions. Use it when the answer changes what you do.',
    input: z.object({
      questions: z
        .array(
          z.object({
            question: z.string().min(1).describe('The whole question'),
            header: z.string().default('').describe('It in one or two words'),
            options: z
              .array(z.object({ label: z.string().min(1), description: z.string().optional() }))
              .describe('Answers to choose from'),
            multiple: z.boolean().optional().describe('Several answers may be chosen'),
            custom: z.boolean().optional().describe('False when only the given answers will do'),
            questionKey: z.string().optional(),
          }),
        )
        .min(1),
    }),
    run: async (asked, context) => {
      const { sessionID, messageID, callID, directory, signal } = context;
      await context.require({ permission: 'question', patterns: ['*'], always: ['*'] });
      const tool = { messageID, callID };
      const answers = await questions.ask({ sessionID, questions: asked.questions, tool }, directory, signal);
      if (!answers) throw new PermissionRejectedError(undefined);
      const lines = asked.questions.map(
        ({ question }, index) => `${question}\n${answers[index]?.join(', ') || '(no answer)'}`,
      );
      return { output: lines.join('\n\n'), metadata: { answers } };
    },
  });
