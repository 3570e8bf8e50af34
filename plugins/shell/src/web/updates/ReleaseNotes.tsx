/*
 * Renders one block for each release note that has something to show, keyed by version and parted
 * by a border. A note with items becomes a bullet list; one without falls back on its Markdown
 * body, which `noteBody` has stripped of changelog lines.
 */
import type { ReleaseNote } from '@vorn/kernel';
import { mergeClasses } from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import { noteBody, notesWithContent } from './updateTexts';

interface ReleaseNotesProps {
  notes: readonly ReleaseNote[];
  /**
   * The version the surroundings already name. The first block drops its own label when it equals
   * this; later blocks keep theirs, and with null the first does too.
   */
  targetVersion: string | null;
  hasHeading?: boolean;
}

export function ReleaseNotes({ notes, targetVersion, hasHeading = true }: ReleaseNotesProps) {
  return (
    <section aria-label="Release notes" className="grid gap-3">
      {hasHeading && <h3 className="font-medium">What's changed</h3>}
      {notesWithContent(notes).map((note, index) => (
        <div
          key={note.version}
          className={mergeClasses('grid gap-1.5', index > 0 && 'border-t border-border-subtle pt-3')}
        >
          {(index > 0 || note.version !== targetVersion) && <code className="text-xs">{note.version}</code>}
          {note.items.length > 0 ? (
            <ul className="list-disc pl-4">
              {note.items.map((item) => (
                <li key={item}>{item}</li>
              ))}
            </ul>
          ) : (
            <MarkdownView text={noteBody(note)} />
          )}
        </div>
      ))}
    </section>
  );
}
