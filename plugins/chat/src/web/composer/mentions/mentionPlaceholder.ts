import type { MentionSource } from './resolveMentionsInParts';

/** What an empty composer says can be written there. */
export function mentionPlaceholder(sources: readonly Pick<MentionSource, 'metadata'>[]): string {
  if (sources.length === 0) return 'Send a message or / for commands…';
  const mentions = sources.map(({ metadata }) => `${metadata.trigger} to mention ${metadata.title.toLowerCase()}`);
  return `Send a message, ${mentions.join(', ')}, or / for commands…`;
}
