import { type FileDiffMetadata, parseDiffFromFile, parsePatchFiles } from '@pierre/diffs';
import { textFingerprint } from '@vorn/ui/diffs';
import { showUnseen } from '../../../shared/text';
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

/** Files of Windows may begin with this mark, which belongs to no line. In a patch the sign of the line comes first. */
const FILE_MARK = /(?<=^[ +-]?)\ufeff/gm;
const readable = (text: string) => showUnseen(text.replace(FILE_MARK, ''));

const known = new WeakMap<FileChange, FileDiffMetadata[]>();

function parseChange({ name, content }: FileChange, callId: string): FileDiffMetadata[] {
  if ('patch' in content) return parseCachedPatch(readable(content.patch), callId);
  const { before, after } = content;
  const old = before === undefined ? null : { name, contents: readable(before) };
  return [withDiffCacheKey(parseDiffFromFile(old, { name, contents: readable(after) }), callId)];
}

/** The same for the same change, whoever asks first. */
export function diffsOfChange(change: FileChange, callId: string): FileDiffMetadata[] {
  const diffs = known.get(change) ?? parseChange(change, callId);
  known.set(change, diffs);
  return diffs;
}
