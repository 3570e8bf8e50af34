import { decodeEscapes } from '@vorn/kernel';

/** A mention as it stands in the composer's text, in drafts and in queued prompts. */
export interface Mention {
  /** The `mentionSourceKey` of its source. */
  type: string;
  label: string;
  id: string;
}

export type TextSegment = { kind: 'text'; text: string } | ({ kind: 'mention' } & Mention);

const TOKEN = /:(m_\w{1,62})\[([^\]\n]{1,1024})\]\{name=([^}\n]{1,1024})\}/g;

/** What tokens call the source of this contribution key. */
export const mentionSourceKey = (contributionKey: string): string =>
  `m_${contributionKey.replace(/[^A-Za-z0-9_]/gu, '_')}`.slice(0, 64);

/** Brackets and line breaks would end the label. */
const cleanMentionLabel = (label: string): string => label.replace(/[\]\n]/g, ' ').trim() || 'mention';

const serializeMention = ({ type, label, id }: Mention): string =>
  `:${type}[${cleanMentionLabel(label)}]{name=${encodeURIComponent(id)}} `;

export const formatMentionToken = (source: string, { id, label }: { id: string; label: string }): string =>
  serializeMention({ type: mentionSourceKey(source), label, id });

/** The text as people read it: a mention is a name there, without the rest of its token. */
export const nameMentions = (text: string): string =>
  text.replace(TOKEN, (_token, _type, label: string) => `@${label}`);

/** Puts the tokens of the original back where its mentions are still named in what people made of it. */
export function restoreMentions(edited: string, original: string): string {
  const mentions = [...original.matchAll(TOKEN)].map(([token, , label = '']) => ({ token, name: `@${label}` }));
  // `@a.tsx` begins like a mention of `a.ts`, too.
  mentions.sort((one, other) => other.name.length - one.name.length);
  let restored = '';
  for (let at = 0; at < edited.length;) {
    const index = mentions.findIndex(({ name }) => edited.startsWith(name, at));
    const [mention] = index < 0 ? [] : mentions.splice(index, 1);
    restored += mention?.token ?? edited[at];
    at += mention?.name.length ?? 1;
  }
  return restored;
}

/** Shows the tokens of these sources as chips in the composer, and writes the chips back as text. */
export function createMentionFormatter(sources: readonly { key: string }[]) {
  const types = new Set(sources.map(({ key }) => mentionSourceKey(key)));
  return { serialize: serializeMention, parse: (text: string) => parseMentions(text, types) };
}

/** The text in pieces. Tokens of sources that are not known stay words. */
export function parseMentions(text: string, types: ReadonlySet<string>): TextSegment[] {
  const segments: TextSegment[] = [];
  let end = 0;
  const addText = (until: number) => {
    if (until > end) segments.push({ kind: 'text', text: text.slice(end, until) });
  };
  for (const { 0: token, 1: type = '', 2: label = '', 3: id = '', index } of text.matchAll(TOKEN)) {
    if (!types.has(type)) continue;
    addText(index);
    segments.push({ kind: 'mention', type, label, id: decodeEscapes(id) });
    end = index + token.length;
  }
  addText(text.length);
  return segments;
}
