import { z } from 'zod';
import type { AgentDefinition } from '../config/agents';
import { messageOf } from '../http/errors';
import { defineTool } from './tool';
import type { ToolContext } from './tool';

export type Subagent = { sessionID: string; run: () => Promise<string> };
export type SubagentStarter = (
  task: { description: string; prompt: string; agent: string },
  context: ToolContext,
) => Subagent;

export const taskTool = (agents: AgentDefinition[], start: SubagentStarter) =>
  defineTool({
    name: 'task',
    description: [
      'Gives a part of the work to another agent, which works on its own and reports back. Several can work at once.',
      'Tell it everything it needs: it does not see this conversation. The agents:',
      ...agents.map(({ name, description = '' }) => `- ${name}: ${description}`),
    ].join('\n'),
    input: z.object({
      description: z.string().min(1).describe('The task in a few words'),
      prompt: z.string().min(1).describe('The whole task'),
      subagent_type: z.string().min(1).default('general').describe('Which agent works on it'),
    }),
    run: async ({ description, prompt, subagent_type: agent }, context) => {
      if (!agents.some(({ name }) => name === agent)) {
        throw new Error(`There is no agent ${agent}. There are: ${agents.map(({ name }) => name).join(', ')}`);
      }
      await context.require({ permission: 'task', patterns: [agent], always: [agent] });
      const { sessionID, run } = start({ description, prompt, agent }, context);
      const metadata = { sessionId: sessionID };
      context.report(metadata);
      const [tag, text] = await run().then(
        (report) => ['task_result', report],
        (error: unknown) => {
          context.signal.throwIfAborted();
          return ['task_error', messageOf(error)];
        },
      );
      return { output: `<${tag}>\n${text}\n</${tag}>`, metadata };
    },
  });
