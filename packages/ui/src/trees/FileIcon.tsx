/*
 * Draws the icon as a `<use>` that refers to a symbol by id, so the shared symbols go into the
 * page first. A path that stays the same is not resolved anew.
 */
import { useMemo } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { addIconSymbols, resolveFileIcon } from './fileIcons';

/** The icon of a file's kind, by its name. */
export function FileIcon({ path, className }: { path: string; className?: string | undefined }) {
  const { name, viewBox, color } = useMemo(() => {
    addIconSymbols();
    return resolveFileIcon(path);
  }, [path]);
  return (
    <svg
      data-slot="file-icon"
      aria-hidden="true"
      viewBox={viewBox}
      style={{ color }}
      className={mergeClasses('size-4 shrink-0', className)}
    >
      <use href={`#${name}`} />
    </svg>
  );
}
