import { pathBasename } from '../activity/text';

interface PatchSummary {
  files: string[];
  added: number;
  removed: number;
}

const FILE_HEADER = /^\*{3}\s+(?:Update|Add|Delete)\s+File:\s+(.+)$/gm;

/** Which files a patch of the agent touches, and how many lines it adds and removes. */
export function summarizeApplyPatch(patch: string): PatchSummary {
  const names = [...patch.matchAll(FILE_HEADER)].map(([, path = '']) => pathBasename(path.trim()));
  const lines = patch.split('\n');
  return {
    files: [...new Set(names.filter((name) => name !== ''))],
    added: lines.filter((line) => line.startsWith('+')).length,
    removed: lines.filter((line) => line.startsWith('-')).length,
  };
}
