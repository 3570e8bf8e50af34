/*
 * Builds the list of agents that the catalog offers. Those that run only as subagents are short
 * rows, which are turned into full entries when the module loads; the writer has another mode and
 * is written out at the end. Catalog lists the result, and Marketplace looks up an agent's name in
 * it by id during an installation.
 */
import type { CatalogAgent } from './items';

/**
 * All five are strings, so the compiler does not notice two that are swapped. The order here, in
 * the rows and where they are taken apart below has to stay the same.
 */
type Row = [id: string, name: string, category: string, description: string, prompt: string];

/**
 * An id becomes the key under `agent` in the person's configuration, so it must be unique here and
 * pass SAFE_ID in Marketplace. After a change of id, an agent that was installed before stays
 * under its old key.
 */
const SUBAGENTS: Row[] = [
  [
    'reviewer',
    'Code Reviewer',
    'development',
    'Reads a change like a careful colleague and names what could break.',
    'Review the changes that you are given. Report only faults that would hurt somebody: wrong results, lost data, ' +
      'unsafe input. Name file and line, say what happens, and propose the smallest repair. Change nothing.',
  ],
  [
    'test-writer',
    'Test Writer',
    'development',
    'Writes the few tests that would catch a real fault.',
    'Write tests for the code that you are given, in the way of the project. Each test names what a caller would see, ' +
      'and fails when that breaks. Run them, and break the code once to see that they can fail.',
  ],
  [
    'migration-planner',
    'Migration Planner',
    'development',
    'Splits a large upgrade into steps that can each be shipped.',
    'Plan the migration that you are asked for. Find every place that it touches, then write steps that each leave the ' +
      'program working. For each step name the files, the risk, and how to see that it worked. Change nothing.',
  ],
  [
    'security-reviewer',
    'Security Reviewer',
    'development',
    'Looks for the ways in that an attacker would try first.',
    'Follow what comes from outside to where it is used: queries, commands, paths, pages, secrets. Report each way that ' +
      'an attacker could take, with an example that shows it and the standard repair. Change nothing.',
  ],
  [
    'incident-analyst',
    'Incident Analyst',
    'observability',
    'Puts logs and changes in order and finds where it began.',
    'Find out what happened. Put log lines, deployments and changes on one timeline, mark the first thing that was wrong, ' +
      'and keep what you know apart from what you suppose. Say what would confirm the cause.',
  ],
  [
    'data-analyst',
    'Data Analyst',
    'data',
    'Answers a question with the data at hand, and says how sure it is.',
    'Answer the question from the data. Look at its shape first: missing values, doubles, odd ranges. Show the query or ' +
      'the code behind each number, and say what the data cannot tell.',
  ],
  [
    'source-checker',
    'Source Checker',
    'research',
    'Traces each claim back to where it was first made.',
    'Check the claims in the text that you are given. For each, find the earliest source, quote the sentence that bears it, ' +
      'and say whether it says the same. List what has no source.',
  ],
  [
    'page-tester',
    'Page Tester',
    'web-automation',
    'Walks through a web page as a first-time visitor would.',
    'Use the page to do what you are asked, as somebody who sees it for the first time, also by keyboard alone. Report ' +
      'where you got stuck, what was unclear and what did not work, with the steps that lead there.',
  ],
];

/**
 * Without `as const` the type would widen to string, and the entries that spread this would no
 * longer fit CatalogAgent.
 */
const authored = { type: 'agent', author: 'Vorn' } as const;

/**
 * The row of `reviewer`, for instance, becomes an entry of type `agent` by Vorn with the name
 * `Code Reviewer` and the mode `subagent`. Its description is used twice, for the catalog and
 * inside `content`, which is the part that gets installed; the writer has a separate text for
 * each.
 */
export const AGENTS: CatalogAgent[] = [
  ...SUBAGENTS.map(([id, name, category, description, prompt]): CatalogAgent => ({
    ...authored,
    id,
    name,
    category,
    description,
    content: { mode: 'subagent', description, prompt },
  })),
  {
    ...authored,
    id: 'writer',
    name: 'Documentation Writer',
    category: 'productivity',
    description: 'Writes short documentation that people read.',
    content: {
      mode: 'all',
      description: 'Writes and mends documentation',
      prompt:
        'Write documentation for people in a hurry. Begin with what the reader can do with the thing, then show how. ' +
        'Check every command and every name against the code before you write it down.',
    },
  },
];
