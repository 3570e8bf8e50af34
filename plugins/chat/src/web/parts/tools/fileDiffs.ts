import { type FileDiffMetadata, parseDiffFromFile, parsePatchFiles } from '@pierre/diffs';
import { textFingerprint } from '@vorn/ui/diffs';
import type { FileChange } from './fileChanges';

const cacheKeyOf = (callId: string, text: string) => `vorn-chat:diff:${callId}:${textFingerprint(text)}`;

/** The files of a patch; none when it is no patch. */
export function parseCachedPatch(patch: string, callId: string): FileDiffMetadata[] {
  try {
    return parsePatchFiles(patch, { cacheKeyPrefix: cacheKeyOf(callId, patch), throwOnError: true }).flatMap(
      ({ files }) => files,
    );
  } catch {
    return [];
  }
}

export function withDiffCacheKey(diff: FileDiffMetadata, callId: string): FileDiffMetadata {
  const { prevName = '', name, deletionLines, additionLines } = diff;
  const text = [prevName, name, deletionLines.join('\u0001'), additionLines.join('\u0001')].join('\0');
  return { ...diff, cacheKey: cacheKeyOf(callId, text) };
}

const known = new WeakMap<FileChange, FileDiffMetadata[]>();

function parseChange({ name, content }: FileChange, callId: string): FileDiffMetadata[] {
  if ('patch' in content) return parseCachedPatch(content.patch, callId);
  const { before, after } = content;
  if (before === undefined) return [withDiffCacheKey(parseDiffFromFile(null, { name, contents: after }), callId)];
  // They are pieces of a file, whose ends are not its end.
  const end = [before, after].every((text) => text === '' || text.endsWith('\n')) ? '' : '\n';
  const pieceOf = (text: string) => ({ name, contents: text && text + end });
  return [withDiffCacheKey(parseDiffFromFile(pieceOf(before), pieceOf(after)), callId)];
}

/** The same for the same change, whoever asks first. */
export function diffsOfChange(change: FileChange, callId: string): FileDiffMetadata[] {
  const diffs = known.get(change) ?? parseChange(change, callId);
  known.set(change, diffs);
  return diffs;
}
