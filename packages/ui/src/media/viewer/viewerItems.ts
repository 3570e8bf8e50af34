/*
 * Describes what the viewer can show as a union told apart by `kind`, and picks a title for each.
 */
import type { ReactNode } from 'react';

/** What the viewer shows. */
export type ViewerItem =
  | { kind: 'image'; id: string; src: string; alt?: string | undefined; filename?: string | undefined }
  | { kind: 'mermaid'; id: string; code: string; label: string }
  /** A finished view, which fills the stage. */
  | { kind: 'custom'; id: string; title: string; content: ReactNode };

export function mediaItemTitle(item: ViewerItem): string {
  switch (item.kind) {
    case 'image':
      // An `alt` of blanks trims to an empty string, which `||` passes over.
      return item.alt?.trim() || item.filename || 'Image';
    case 'mermaid':
      return item.label;
    case 'custom':
      return item.title;
  }
}
