/*
 * Holds the words, icons and colours in which the agent's work is told, and turns raw tool names
 * into titles. activityLabelsOf picks a fixed entry for a named kind and builds one on the spot
 * for an MCP server. The label functions take an ActivityStats and go from the most exact detail
 * it has down to a bare count. Tool titles come from plugins first, then from the tables here, and
 * last from the name itself. The plugin titles are module state, so they have to be set before a
 * label that needs them is made.
 */
import {
  BookOpen,
  Bot,
  Brain,
  FilePlus,
  Globe,
  ListTodo,
  type LucideIcon,
  MessageCircleQuestionMark,
  NotebookText,
  Pencil,
  Search,
  ShieldAlert,
  Sparkles,
  Terminal,
  Wrench,
} from 'lucide-react';
import type { ActivityStats } from './activityStats';
import { type ActivityKind, mcpServerOfKind, mcpToolOf, type NamedKind } from './kinds';
import { pluralize, sentenceCaseToolName, titleCaseServer } from '../../../shared/text';

/**
 * How one kind of work is shown. The label functions depend on nothing but the stats they are
 * given, so they must cope with any optional field being absent.
 */
export interface ActivityLabels {
  icon: LucideIcon;
  label: string;
  /** The colour family of the kind's badge while it is live or has just ended. */
  color: string;
  /**
   * Also used for ended runs: pastLabel puts "Failed: " or "Cancelled: " before it, so it has to
   * read well there too.
   */
  liveLabel(stats: ActivityStats): string;
  doneLabel(stats: ActivityStats): string;
}

/**
 * The name of the only file, else the number of distinct files, else the number of calls. Two
 * edits that name no file have 0 distinct files and so read "2 files".
 */
const files = ({ file, files: distinct, count }: ActivityStats) => file ?? pluralize(distinct || count, 'file');

/**
 * The record type demands an entry for each named kind, so a new tool category does not compile
 * until it has its words here.
 */
export const ACTIVITY_LABELS: Readonly<Record<NamedKind, ActivityLabels>> = {
  thinking: {
    icon: Brain,
    label: 'Thinking',
    color: 'violet',
    liveLabel: () => 'Thinking...',
    doneLabel: () => 'Thought',
  },
  editing: {
    icon: Pencil,
    label: 'Editing',
    color: 'amber',
    liveLabel: (stats) => `Editing ${files(stats)}`,
    doneLabel: (stats) => `Edited ${files(stats)}`,
  },
  writing: {
    icon: FilePlus,
    label: 'Writing',
    color: 'emerald',
    liveLabel: (stats) => `Writing ${files(stats)}`,
    doneLabel: (stats) => `Wrote ${files(stats)}`,
  },
  reading: {
    icon: BookOpen,
    label: 'Reading',
    color: 'sky',
    liveLabel: (stats) => `Reading ${files(stats)}`,
    doneLabel: (stats) => `Read ${files(stats)}`,
  },
  searching: {
    icon: Search,
    label: 'Searching',
    color: 'cyan',
    liveLabel: () => 'Searching the codebase',
    // The plural is spelled out because adding an s would give "searchs".
    doneLabel: ({ count }) => pluralize(count, 'search', 'searches'),
  },
  web: {
    icon: Globe,
    label: 'Web',
    color: 'blue',
    liveLabel: () => 'Browsing the web',
    doneLabel: ({ count }) => pluralize(count, 'web request'),
  },
  terminal: {
    icon: Terminal,
    label: 'Terminal',
    color: 'zinc',
    // A background process brings its whole phrase. Otherwise the command is named if it is the
    // only one, and several commands are counted.
    liveLabel: ({ terminalLiveLabel, commandSummary, count }) =>
      terminalLiveLabel ?? `Running ${commandSummary ?? pluralize(count, 'command')}`,
    doneLabel: ({ terminalDoneLabel, commandSummary, count }) =>
      terminalDoneLabel ?? `Ran ${commandSummary ?? pluralize(count, 'command')}`,
  },
  planning: {
    icon: ListTodo,
    label: 'Planning',
    color: 'rose',
    liveLabel: () => 'Planning...',
    doneLabel: ({ count }) => pluralize(count, 'plan update'),
  },
  asking: {
    icon: MessageCircleQuestionMark,
    label: 'Question',
    color: 'indigo',
    liveLabel: () => 'Asking',
    // A missing answer is filtered out together with its separator: "Asked Red?" alone, or "Asked
    // Red? · Blue" with an answer.
    doneLabel: ({ question, answer, count }) =>
      [`Asked ${question ?? pluralize(count, 'question')}`, answer].filter(Boolean).join(' · '),
  },
  skill: {
    icon: Sparkles,
    label: 'Skill',
    color: 'fuchsia',
    liveLabel: () => 'Reading Skill',
    // The skill's name is not shown; that there is one says that all calls read the same skill.
    // Two calls for one skill thus read "Read Skill", and two different ones are counted.
    doneLabel: ({ skill, count }) =>
      skill !== undefined || count <= 1 ? 'Read Skill' : `Read ${pluralize(count, 'Skill')}`,
  },
  subagent: {
    icon: Bot,
    label: 'Subagent',
    color: 'purple',
    liveLabel: ({ task }) => (task === undefined ? 'Delegating...' : `Delegating ${task}`),
    // The task is known when all calls share one summary. Without it a single call gets the bare
    // word, and more are counted.
    doneLabel: ({ task, count }) => {
      if (task !== undefined) return `Delegated ${task}`;
      return count <= 1 ? 'Delegated' : `Delegated ${pluralize(count, 'subagent')}`;
    },
  },
  tools: {
    icon: Wrench,
    label: 'Tools',
    color: 'orange',
    liveLabel: () => 'Using tools',
    doneLabel: ({ count }) => `Used ${pluralize(count, 'tool')}`,
  },
};

/** In the place of work that the person has to allow first. */
export const WAITING_LABELS = { icon: ShieldAlert, color: 'amber', label: 'Waiting for permission' } as const;

/**
 * The fixed part of a server's look. The live and done words are made in mcpActivityLabels.
 */
interface McpServerLabels extends Pick<ActivityLabels, 'icon' | 'label' | 'color'> {
  /**
   * Keyed by the tool's name without its server, in the exact case in which the agent writes it.
   */
  tools: Readonly<Record<string, string>>;
}

/**
 * Keys have to be lower case, because mcpToolOf lowers the server's name before it is looked up.
 */
const MCP_SERVER_LABELS: Readonly<Record<string, McpServerLabels>> = {
  notebooks: {
    icon: NotebookText,
    label: 'Notebook',
    color: 'teal',
    tools: {
      create_notebook: 'Create notebook',
      connect_notebook: 'Connect notebook',
      save_notebook: 'Save notebook',
      show_notebook: 'Show notebook',
      disconnect_notebook: 'Disconnect notebook',
      list_active_notebooks: 'List notebooks',
      list_notebooks: 'List notebooks',
      create_cell: 'Create cell',
      set_cell: 'Edit cell',
      delete_cell: 'Delete cell',
      move_cell: 'Move cell',
      get_cell: 'Read cell',
      get_all_cells: 'List cells',
      execute_cell: 'Run cell',
      run_all_cells: 'Run all cells',
      get_results: 'Get results',
      interrupt_kernel: 'Interrupt kernel',
      restart_kernel: 'Restart kernel',
      manage_dependencies: 'Manage dependencies',
      diagnose: 'Diagnose notebook',
      replace_match: 'Replace text',
      replace_regex: 'Replace regex',
      create_comment: 'Create comment',
      reply_comment: 'Reply to comment',
      resolve_comment: 'Resolve comment',
      reopen_comment: 'Reopen comment',
      read: 'Read cells',
      edit: 'Edit cell',
      execute: 'Run cells',
      save: 'Save notebook',
      restart: 'Restart Python',
    },
  },
};

/** The server of the program's own tools. Their titles say all. */
const OWN_SERVER = 'zudovuz';

/**
 * Server names come from tool names and can be any word. Without the check, one called
 * "constructor" would find a member that every object inherits.
 */
const serverLabels = (server: string): McpServerLabels | undefined =>
  Object.hasOwn(MCP_SERVER_LABELS, server) ? MCP_SERVER_LABELS[server] : undefined;

/**
 * A server without an entry borrows the icon and colour of plain tools and makes its label from
 * its name, such as "Github" for github.
 */
function mcpActivityLabels(server: string): ActivityLabels {
  const { icon, color } = serverLabels(server) ?? ACTIVITY_LABELS.tools;
  const label = serverLabels(server)?.label ?? titleCaseServer(server);
  // Other servers put their label first, as in "Github Create issue", while an own tool reads just
  // "List environments".
  const labelOf = (tool: string) => (server === OWN_SERVER ? tool : `${label} ${tool}`);
  return {
    icon,
    color,
    label,
    // No tool is given when the run has several calls, and then the server's label stands alone.
    liveLabel: ({ tool }) => (tool === undefined ? `${label}...` : `${labelOf(tool)}...`),
    doneLabel: ({ tool }) => (tool === undefined ? label : labelOf(tool)),
  };
}

export function activityLabelsOf(kind: ActivityKind): ActivityLabels {
  const server = mcpServerOfKind(kind);
  // The cast holds because a kind without a server is a named one.
  return server === undefined ? ACTIVITY_LABELS[kind as NamedKind] : mcpActivityLabels(server);
}

/**
 * Keys are lower case, as toolDisplayLabel lowers the name before it looks here.
 */
const TOOL_LABELS: Readonly<Record<string, string>> = {
  board_read: 'Read agent messages',
  board_post: 'Message agents',
  background_process: 'Background process',
};

let contributedTitles: ReadonlyMap<string, string> = new Map();

/** The titles that plugins give the tools of their own, by exact name. */
export function setToolTitles(titles: ReadonlyMap<string, string>): void {
  // Replaces the whole map, so titles missing from the new one are gone.
  contributedTitles = titles;
}

/** What a person reads in place of a tool's name. */
export function toolDisplayLabel(toolName: string): string {
  // Looked up in the exact case and before all else, so a plugin's title wins even over the
  // built-in ones.
  const title = contributedTitles.get(toolName);
  if (title !== undefined) return title;
  const name = toolName.toLowerCase();
  if (Object.hasOwn(TOOL_LABELS, name)) return TOOL_LABELS[name] ?? toolName;
  const mcp = mcpToolOf(toolName);
  // A tool of a known kind, or one whose name has no server in it, keeps its name as it is.
  if (!mcp) return toolName;
  const { tools = {} } = serverLabels(mcp.server) ?? {};
  // notebooks_set_cell finds "Edit cell" in the table, while github_createIssue has no entry and
  // becomes "Create issue". The own-key check keeps inherited members from passing as titles.
  return (Object.hasOwn(tools, mcp.tool) && tools[mcp.tool]) || sentenceCaseToolName(mcp.tool);
}
