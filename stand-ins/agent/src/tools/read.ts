import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { z } from 'zod';
import { startOf } from '../cutText';
import { requirePlace, targetOf } from './paths';
import { defineTool } from './tool';

const LINE_LIMIT = 2000;
const COLUMN_LIMIT = 2000;

export const MEDIA_TYPES: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.pdf': 'application/pdf',
};

export const readTool = defineTool({
  name: 'read',
  description: 'Reads a file, with line numbers. Images and PDF files can be looked at too.',
  input: z.object({
    filePath: z.string().min(1).describe('Path of the file'),
    offset: z.number().int().min(0).optional().describe('How many lines to leave out at the start'),
    limit: z.number().int().min(1).optional().describe(`How many lines to read; ${LINE_LIMIT} without it`),
  }),
  run: async ({ filePath, offset = 0, limit = LINE_LIMIT }, context) => {
    const target = targetOf(context.directory, filePath);
    await requirePlace(target, context, { onlyLooks: true });
    await context.require({ permission: 'read', patterns: [target.name], always: [target.name] });
    const found = await stat(target.path).catch(() => undefined);
    if (!found) throw new Error(`There is no file ${target.name}.`);
    if (found.isDirectory()) return { output: (await readdir(target.path)).join('\n') };
    // A pipe would be waited for without end.
    if (!found.isFile()) throw new Error(`${target.name} is no file.`);

    const content = await readFile(target.path);
    const mime = MEDIA_TYPES[extname(target.path).toLowerCase()];
    if (mime) {
      const url = `data:${mime};base64,${content.toString('base64')}`;
      return { output: `Read ${target.name}.`, attachments: [{ mime, url, filename: basename(target.path) }] };
    }
    if (content.subarray(0, 8000).includes(0)) throw new Error(`${target.name} is no text file.`);
    return { output: numberLines(content.toString('utf8'), offset, limit) };
  },
});

function numberLines(text: string, offset = 0, limit = LINE_LIMIT): string {
  const lines = text.split('\n');
  const shown = lines
    .slice(offset, offset + limit)
    .map((line, index) => `${String(offset + index + 1).padStart(5)}| ${startOf(line, COLUMN_LIMIT)}`);
  const rest = lines.length - offset - shown.length;
  return [...shown, ...(rest > 0 ? [`(${rest} more lines: read on with offset ${offset + shown.length})`] : [])].join(
    '\n',
  );
}
