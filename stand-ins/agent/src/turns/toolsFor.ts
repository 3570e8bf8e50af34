import type { AnswerFormat } from '@vorn/agent-client';
import type { Instance } from '../instances/Instance';
import { isHidden } from '../permissions/rules';
import type { RuleSets } from '../permissions/rules';
import type { Questions } from '../permissions/Questions';
import { applyPatchTool } from '../tools/applyPatch';
import { bashTool } from '../tools/bash';
import { editTool, writeTool } from '../tools/edit';
import { planExitTool } from '../tools/planExit';
import type { Plugins } from '../tools/plugins';
import { questionTool } from '../tools/question';
import { readTool } from '../tools/read';
import { globTool, grepTool, listTool } from '../tools/search';
import { skillTool } from '../tools/skill';
import { structuredOutputTool } from '../tools/structuredOutput';
import { taskTool } from '../tools/task';
import type { SubagentStarter } from '../tools/task';
import { todowriteTool } from '../tools/todowrite';
import type { Tool } from '../tools/tool';
import { webfetchTool } from '../tools/webfetch';

const PLAIN_TOOLS = [
  readTool,
  listTool,
  globTool,
  grepTool,
  editTool,
  writeTool,
  applyPatchTool,
  bashTool,
  webfetchTool,
  todowriteTool,
  planExitTool,
];

type Wanted = {
  instance: Instance;
  ruleSets: RuleSets;
  format: AnswerFormat | undefined;
  acceptAnswer: (answer: Record<string, unknown>) => void;
  questions: Questions;
  plugins: Plugins;
  startSubagent: SubagentStarter;
};

/** The tools that the model hears of: what the rules rule out is not among them. */
export async function toolsFor(wanted: Wanted): Promise<Tool[]> {
  const { instance, ruleSets, format, acceptAnswer, questions, plugins, startSubagent } = wanted;
  const subagents = instance.agents.filter(({ mode, hidden }) => mode !== 'primary' && !hidden);
  const isOffered = ({ permission }: Tool) => !ruleSets.some((rules) => isHidden(rules, permission));
  const offered = [
    ...PLAIN_TOOLS,
    questionTool(questions),
    ...(subagents.length > 0 ? [taskTool(subagents, startSubagent)] : []),
    ...(instance.skills.length > 0 ? [skillTool(instance.skills)] : []),
    ...(format ? [structuredOutputTool(format.schema, acceptAnswer)] : []),
  ].filter(isOffered);
  // With everything else ruled out there is no need to wait for other programs.
  const isAlone = format && offered.length === 1;
  if (isAlone) return offered;
  const others = await Promise.all([plugins.tools(), instance.mcp.tools()]);
  const all = [...offered, ...others.flat().filter(isOffered)];
  // Models refuse two of one name.
  return [...new Map(all.toReversed().map((tool) => [tool.name, tool])).values()].toReversed();
}
