/*
 * Turns composer text into segments for chips and turns chips back into text. A line goes first to
 * the slash formatter, if it is the first line, and the words that remain go to the mention
 * formatter. Both work without state of their own; the current text is fetched through getText at
 * each parse.
 */
import type { MentionItem } from '@vorn/plugin-chat/contracts';
import { Plug, Sparkles, Terminal, Zap } from 'lucide-react';
import type { SlashCommandCategory, SlashCommandItem } from '../commands/commandList';
import { createMentionFormatter, type Mention, type TextSegment } from '../mentions/mentionTokens';

export type Icon = NonNullable<MentionItem['icon']>;

export const directiveCategoryIcons: Record<SlashCommandCategory, Icon> = {
  action: Zap,
  command: Terminal,
  skill: Sparkles,
  mcp: Plug,
};

export interface DirectiveFormatter {
  serialize: (directive: Mention) => string;
  parse: (text: string) => TextSegment[];
}

/**
 * The name must begin with a letter and ends at the first character outside the set, so /compact
 * now gives compact.
 */
const FIRST_NAME = /^\/([A-Za-z][\w:-]*)/;

/** Shows the command at the beginning of a text as a chip. */
export function createSlashCommandFormatter(commands: readonly SlashCommandItem[]): DirectiveFormatter {
  const categories = new Map<string, string>(commands.map(({ id, category }) => [id, category]));
  // Aliases come after all ids and never replace one; of two commands with the same alias, the
  // earlier keeps it.
  for (const { aliases, category } of commands)
    for (const alias of aliases) if (!categories.has(alias)) categories.set(alias, category);
  return {
    serialize: ({ id }) => `/${id}`,
    parse(text) {
      if (text === '') return [];
      // Without a match the name is empty, finds no category, and the text comes back whole.
      const [written = '', name = ''] = FIRST_NAME.exec(text) ?? [];
      const type = categories.get(name);
      if (type === undefined) return [{ kind: 'text', text }];
      const rest = text.slice(written.length);
      return [
        { kind: 'mention', type, label: name, id: name },
        ...(rest === '' ? [] : [{ kind: 'text', text: rest } as const]),
      ];
    },
  };
}

/** A mention is written with a blank behind it, which its chip already stands for. */
const withoutOwnBlanks = (segments: TextSegment[]): TextSegment[] =>
  segments.flatMap((segment, index) => {
    // Only the one blank directly behind a mention goes; if nothing else was there, the segment
    // goes too.
    if (segment.kind !== 'text' || segments[index - 1]?.kind !== 'mention') return [segment];
    const text = segment.text.replace(/^ /, '');
    return text === '' ? [] : [{ ...segment, text }];
  });

/**
 * Commands and mentions together. The editor hands over one line at a time, but only the first line of a text can begin
 * with a command.
 */
export function createComposerFormatter(
  commands: readonly SlashCommandItem[],
  sources: readonly { key: string }[],
  getText: () => string,
): DirectiveFormatter {
  const slash = createSlashCommandFormatter(commands);
  const mentions = createMentionFormatter(sources);
  // The next character matters as well: in a text of "/review main" and then "/review", the second
  // line also begins the text, but a blank follows there instead of a line break.
  const isFirstLine = (line: string) => {
    const text = getText();
    return text.startsWith(line) && (text.length === line.length || text[line.length] === '\n');
  };
  return {
    // Mention types carry the prefix m_; whatever else arrives is written as a command.
    serialize: (directive) => (directive.type.startsWith('m_') ? mentions : slash).serialize(directive),
    parse(line) {
      // The blank behind a command stays, because withoutOwnBlanks sees only the pieces of the
      // words after it. Thus "/review :m_files[a.ts]…" keeps " " between its two chips.
      const segments = isFirstLine(line) ? slash.parse(line) : [{ kind: 'text', text: line } as const];
      return segments.flatMap((segment) =>
        segment.kind === 'text' ? withoutOwnBlanks(mentions.parse(segment.text)) : [segment],
      );
    },
  };
}
