import { pathBasename } from '../../../shared/text';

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

const isHunkHeader = (line: string) => /^@@.*@@\s*$/.test(line);

interface PatchSection {
  kind: string;
  path: string;
  lines: readonly string[];
}

function sectionsOf(patch: string): PatchSection[] {
  const text = patch.replace(/^\s*\*{3}\s+(?:Begin|End)\s+Patch\s*$/gm, '');
  const headers = [...text.matchAll(/^\*{3}\s+(Update|Add|Delete)\s+File:\s+(.+)$/gm)];
  return headers.map(({ 0: header, 1: kind = '', 2: path = '', index }, position) => ({
    kind,
    path: path.trim(),
    lines: text
      .slice(index + header.length, headers[position + 1]?.index)
      .split('\n')
      .filter((line) => /^[-+ ]/.test(line) && !isHunkHeader(line)),
  }));
}

const marked = (mark: string, lines: readonly string[]) =>
  lines.map((line) => (line.startsWith(mark) ? line : mark + line.slice(1)));

const range = (count: number) => (count === 0 ? '0,0' : `1,${count}`);

/**
 * The agent's patch in the form that `git` writes. It does not say where in a file its lines stand, so they count from 1,
 * and of a deleted file it has none.
 */
export const toUnifiedPatch = (patch: string): string =>
  sectionsOf(patch)
    .map(({ kind, path, lines: given }) => {
      const lines = kind === 'Add' ? marked('+', given) : kind === 'Delete' ? marked('-', given) : given;
      const before = lines.filter((line) => !line.startsWith('+')).length;
      const after = lines.filter((line) => !line.startsWith('-')).length;
      const files = [kind === 'Add' ? '/dev/null' : `a/${path}`, kind === 'Delete' ? '/dev/null' : `b/${path}`];
      const hunk = lines.length === 0 ? [] : [`@@ -${range(before)} +${range(after)} @@`, ...lines];
      return [`--- ${files[0]}`, `+++ ${files[1]}`, ...hunk].join('\n');
    })
    .join('\n');
