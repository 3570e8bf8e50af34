import { Fragment } from 'react';
import { mergeClasses } from '../styling/mergeClasses';

interface PathLabelProps {
  /** Folders, and the name at the end. */
  steps: readonly string[];
  /** The whole path, for the pointer. */
  title?: string | undefined;
  className?: string;
}

/** Where a file lies. What has no room is left out from the front, the folders as a whole before a letter of them is left. */
export function PathLabel({ steps, title, className }: PathLabelProps) {
  const folders = steps.slice(0, -1);
  return (
    <span
      title={title}
      // Its height is that of one line: folders that come to stand in a second one are not seen.
      className={mergeClasses(
        'flex h-[1lh] min-w-0 flex-1 flex-row-reverse flex-wrap justify-end gap-x-1.25 overflow-hidden whitespace-nowrap text-muted-foreground',
        className,
      )}
    >
      {folders.length > 0 && (
        <span className="order-last max-w-max grow basis-12 truncate [unicode-bidi:normal]">
          {folders.map((folder, index) => (
            <Fragment key={index}>
              {index > 0 && ' '}
              <bdi>{folder}</bdi> /
            </Fragment>
          ))}
        </span>
      )}
      <span className="max-w-full truncate text-foreground">{steps.at(-1)}</span>
    </span>
  );
}
