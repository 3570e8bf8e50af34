import { visualsGuidance } from '@vorn/plugin-chat/contracts';
import type { ChatFolder } from '@vorn/plugin-core/contracts';

/** Tells the agent where it works, or undefined when no folder is the primary one. */
export function workspaceContextNote(folders: readonly ChatFolder[]): string | undefined {
  const primary = folders.find(({ isPrimary }) => isPrimary);
  if (!primary) return undefined;
  const others = folders.filter((folder) => folder !== primary);
  return [
    'Workspace context for this session:',
    `- Primary folder (default working directory): ${JSON.stringify(primary.path)}`,
    ...others.map(({ path }) => `- Additional workspace folder: ${JSON.stringify(path)}`),
    'All listed workspace folders are in scope and may be read from and written to.',
    'Use the primary folder as the default working directory, but consider every listed folder when locating or changing relevant files.',
  ].join('\n');
}

/** The folders as a chat sees them that runs in a copy of the primary one. */
export function withWorkingDirectory(
  folders: readonly ChatFolder[],
  directory: string | null | undefined,
): readonly ChatFolder[] {
  if (!directory) return folders;
  return folders.map((folder) => (folder.isPrimary ? { path: directory, isPrimary: true } : folder));
}

/** The system text that goes with every prompt of a chat. */
export const buildChatSystemText = (
  folders: readonly ChatFolder[],
  instructions: readonly string[],
  tools: { hasPages: boolean },
): string =>
  [workspaceContextNote(folders), visualsGuidance(tools), ...instructions].filter((text) => text?.trim()).join('\n\n');
