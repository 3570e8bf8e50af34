/*
 * Draws the heading of one file in the diff list, with its path, its line counts and buttons for
 * copying and opening. Whether the lines are open is decided by the item, not here: the chevron
 * and a click on the heading both call onToggle. Clicks on the inner buttons bubble up to the
 * heading, which has to tell them from clicks on itself.
 */
import { useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { mergeClasses, TipButton } from '@vorn/ui';
import { Check, ChevronDown, Copy, File } from 'lucide-react';
import { type MouseEvent, useEffect, useState } from 'react';
import type { DiffListItem } from '../stream/DiffTreeBuilder';
import type { ChangesFileActions } from './useFileActions';

/**
 * How long the tick stays after the latest copy.
 */
const COPIED_MS = 2000;
const SUBMODULE_MODE = '160000';

function CopyPathButton({ path, writeText }: { path: string; writeText: ChangesFileActions['writeText'] }) {
  const sdk = useSdk();
  // A count and not a flag, so that each copy changes the state and restarts the timer. Copies at
  // 0 ms and 1500 ms keep the tick until 3500 ms; with a flag the second would change nothing and
  // the tick would go at 2000 ms.
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (copies === 0) return undefined;
    const timer = setTimeout(() => setCopies(0), COPIED_MS);
    // Runs before the next timer starts and on unmount, so an old timer can't remove a newer tick.
    return () => clearTimeout(timer);
  }, [copies]);
  const copy = async () => {
    // The tick appears only if runAction gives a truthy result.
    if (await runAction(sdk, "Couldn't copy the path", () => writeText(path))) setCopies((count) => count + 1);
  };
  return (
    <TipButton
      aria-label={copies > 0 ? 'Copied' : 'Copy path'}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => void copy()}
    >
      {copies > 0 ? <Check /> : <Copy />}
    </TipButton>
  );
}

/**
 * Rendered only where there is a target, so open is never called for a deleted file or a
 * submodule.
 */
function OpenFileButton({ target, open }: { target: string; open: ChangesFileActions['open'] }) {
  const sdk = useSdk();
  const openFile = () => void runAction(sdk, "Couldn't open the file", () => open(target));
  return (
    <TipButton aria-label="Open file" onClick={openFile}>
      <File />
    </TipButton>
  );
}

interface DiffFileHeaderProps {
  item: DiffListItem;
  actions: ChangesFileActions;
  onToggle: () => void;
}

/** The name of a changed file. A click on it opens or closes the file's lines; its words can be selected. */
export function DiffFileHeader({ item, actions, onToggle }: DiffFileHeaderProps) {
  const { fileDiff, collapsed = false } = item;
  const { name, prevName, type, mode, hunks } = fileDiff;
  // Splits the path so that the folder part can be shortened before the file name. "src/a/b.ts"
  // gives 6, hence "src/a/" and "b.ts"; a name without a slash gives -1 + 1 = 0 and an empty
  // folder part.
  const nameStart = name.lastIndexOf('/') + 1;
  // Summed over the hunks: 3 and 2 added lines show as +5. A sum of 0 isn't shown.
  const added = hunks.reduce((total, hunk) => total + hunk.additionLines, 0);
  const deleted = hunks.reduce((total, hunk) => total + hunk.deletionLines, 0);
  // A file that was only renamed, for example, has no lines. Its chevron is disabled and clicks on
  // its heading do nothing.
  const hasLines = fileDiff.unifiedLineCount > 0 || fileDiff.splitLineCount > 0;
  // Without lines the file counts as closed, even if the item isn't collapsed.
  const isOpen = hasLines && !collapsed;
  // A submodule's commit is no file.
  const target = type === 'deleted' || mode === SUBMODULE_MODE ? undefined : actions.openTarget(name);

  const toggleOnClick = (event: MouseEvent) => {
    // Without this check the chevron would toggle twice, once itself and once through the heading,
    // and nothing would change. closest() also finds the button when the click lands on the icon
    // inside it.
    const isOnButton = event.target instanceof Element && event.target.closest('button');
    // Dragging over the path to select it ends in a click too, which must not toggle the file. A
    // mere caret has another type and doesn't prevent it.
    if (isOnButton || !hasLines || document.getSelection()?.type === 'Range') return;
    onToggle();
  };
  return (
    // The button within does the same by keyboard.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-noninteractive-element-interactions
    <div
      data-qa-id="git-diff-file-header"
      // Its buttons are called the same for each file.
      role="group"
      aria-label={name}
      onClick={toggleOnClick}
      className="group/file flex h-9 cursor-pointer items-center gap-1.5 border-t border-border-subtle px-2 text-xs whitespace-nowrap hover:on-tint hover:bg-state-hover"
    >
      <button
        type="button"
        data-qa-id="git-diff-file-collapse"
        aria-label={isOpen ? 'Collapse diff' : 'Expand diff'}
        aria-expanded={isOpen}
        disabled={!hasLines}
        onClick={onToggle}
        className="-m-1 flex-none rounded-xs p-1 text-muted-foreground focus-visible:outline-2 focus-visible:outline-ring disabled:opacity-50"
      >
        <ChevronDown className={mergeClasses('size-3 transition-transform duration-150', !isOpen && '-rotate-90')} />
      </button>
      <span className="flex min-w-0 flex-1 select-text" title={prevName ? `${prevName} → ${name}` : name}>
        {prevName && (
          <>
            <span className="min-w-0 shrink-[99999] truncate text-muted-foreground">{prevName}</span>
            <span className="flex-none text-muted-foreground">&nbsp;→&nbsp;</span>
          </>
        )}
        <span className="min-w-0 shrink-[99999] truncate text-muted-foreground">{name.slice(0, nameStart)}</span>
        <span className="min-w-0 truncate">{name.slice(nameStart)}</span>
      </span>
      <span className="flex w-0 flex-none overflow-hidden opacity-0 transition-opacity duration-120 group-hover/file:w-auto group-hover/file:opacity-100 focus-within:w-auto focus-within:opacity-100">
        <CopyPathButton path={name} writeText={actions.writeText} />
        {target !== undefined && <OpenFileButton target={target} open={actions.open} />}
      </span>
      <span className="flex flex-none gap-1.5 font-mono text-2xs">
        {added > 0 && <span className="text-success">+{added}</span>}
        {deleted > 0 && <span className="text-destructive">−{deleted}</span>}
      </span>
    </div>
  );
}
