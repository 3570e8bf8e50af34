/*
 * Joins the fixed rules, the agent's own prompt, facts about the computer and the caller's
 * additions into one system prompt, general things first and the caller's words last.
 */
import { platform } from 'node:os';
import type { AgentDefinition } from '../config/agents';

const HOW_TO_WORK = `You are Vorn, a coding agent. You work on the user's computer through your tools.
- Find out what you need with your tools before you answer. Never invent files, names or results.
- Keep to the ways of the project that you work in: before you change anything, look for AGENTS.md, CONTRIBUTING.md or the like, and read it.
- Before you carry out a plan that lies in a file, read that again: the user may have changed it.
- The folders in .vorn/worktrees of a project are copies in which other sessions work. Leave them out of all that formats, checks or tests the whole project: with an option, or with the paths that you name.
- Say briefly what you did and what you saw. Use Markdown.`;

/** The program makes one for each chat without a workspace. */
const OWN_FOLDER = /\/chats\/session-[^/]+$/;
/**
 * Added only if the directory itself ends in such a folder; one further down inside it does not
 * match.
 */
const TELL_PLACES =
  'The user has not chosen this folder and does not know where it is: whenever you have made files there, name them with their whole path.';

export function systemPrompt(agent: AgentDefinition, directory: string, system: string | undefined): string {
  // The date comes without an hour, so all steps of one day in a folder get the same lines.
  const surroundings = `Folder of the project: ${directory}
Files that the user mentions: "@/src/a.ts" is src/a.ts in that folder. Where nothing is there, it is /src/a.ts itself.
Operating system: ${platform()}
Today: ${new Date().toDateString()}`;
  // The filter drops the `false` of a folder that the user chose, a missing `system` and empty
  // texts, which would leave stray blank lines.
  return [HOW_TO_WORK, agent.prompt, surroundings, OWN_FOLDER.test(directory) && TELL_PLACES, system]
    .filter(Boolean)
    .join('\n\n');
}
