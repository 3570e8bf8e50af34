const separatorOf = (path: string) => (path.includes('\\') && !path.includes('/') ? '\\' : '/');

/** The location as far as it stands before a new folder's name. */
export const locationPrefix = (parent: string): string => parent.replace(/[/\\]+$/, '') + separatorOf(parent);

export const joinFolderPath = (parent: string, name: string): string => locationPrefix(parent) + name;

/** Why the name cannot be a folder's, or undefined when it can. */
export function folderNameError(name: string): string | undefined {
  if (name === '.' || name === '..') return `"${name}" can't be used as a folder name.`;
  return /[/\\]/.test(name) ? "A folder name can't contain / or \\." : undefined;
}
