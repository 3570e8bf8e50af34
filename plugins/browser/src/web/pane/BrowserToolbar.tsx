/*
 * Draws the row above a web page: history buttons, the address field, the menu and a thin progress
 * bar. It knows the page only through its props and reports presses and typed text to the pane,
 * which does the work. The one thing it remembers is the text being typed, and that lasts no
 * longer than the visit to the field. Much of the rest decides who has the keyboard after a press,
 * a key or a change of focus.
 */
import { InputGroup, InputGroupInput, mergeClasses } from '@vorn/ui';
import { ArrowLeft, ArrowRight, RotateCw } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, type RefObject, useState } from 'react';
import type { BrowserCommand, BrowserPage } from '../../contracts';
import { BrowserMenu } from './BrowserMenu';
import { ToolbarIconButton } from './ToolbarIconButton';
import { useLoadProgress } from './useLoadProgress';

interface BrowserToolbarProps {
  page: BrowserPage | undefined;
  currentAddress: string;
  hasPage: boolean;
  isAttached: boolean;
  hasError: boolean;
  addressField: RefObject<HTMLInputElement | null>;
  run: (command: BrowserCommand) => void;
  /** Answers whether the text is an address. */
  navigate: (text: string) => boolean;
  onEscape: () => void;
  /** The person goes on in the page. */
  onLeave: () => void;
  onOpenInDefaultBrowser: () => void;
}

export function BrowserToolbar(props: BrowserToolbarProps) {
  const { page, hasPage, isAttached, run, onLeave, onOpenInDefaultBrowser } = props;
  // Takes the command first and returns the click handler. The event's detail counts mouse clicks:
  // 1 for a single click, 0 when the button was pressed with Enter or Space.
  const press =
    (command: BrowserCommand) =>
    ({ detail: clicks }: MouseEvent) => {
      run(command);
      // Who came to the button by key may want to press it again.
      if (clicks > 0) onLeave();
    };
  // An address without a page object counts as loading, so the first load shows its progress
  // before any state has arrived.
  const isLoading = hasPage && (page === undefined || page.loading);
  const progress = useLoadProgress(isLoading);
  return (
    <div className="relative flex h-9 flex-none items-center gap-0.5 border-b border-border-subtle px-1.5">
      <div role="group" aria-label="Browser navigation" className="flex gap-0.5">
        <ToolbarIconButton label="Back" enabled={page?.canGoBack === true} onClick={press('back')}>
          <ArrowLeft />
        </ToolbarIconButton>
        <ToolbarIconButton label="Forward" enabled={page?.canGoForward === true} onClick={press('forward')}>
          <ArrowRight />
        </ToolbarIconButton>
        <ToolbarIconButton label="Refresh" enabled={isAttached && hasPage} onClick={press('reload')}>
          <RotateCw className={isLoading ? 'animate-spin' : undefined} />
        </ToolbarIconButton>
      </div>
      <AddressBar {...props} />
      <BrowserMenu {...{ page, hasPage, isAttached, run, onOpenInDefaultBrowser }} />
      {progress > 0 && (
        <span className="absolute -bottom-px left-0 h-0.5 rounded-r-[1px] bg-info" style={{ width: `${progress}%` }} />
      )}
    </div>
  );
}

/** Shows the page's address, and what is typed only while it has the keyboard. */
function AddressBar({ currentAddress, hasError, addressField, navigate, onEscape }: BrowserToolbarProps) {
  // Undefined means that nothing is being typed and the page's address is shown. An empty string
  // is different: the person has cleared the field, and it stays empty.
  const [typed, setTyped] = useState<string>();
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const field = event.currentTarget;
    // While an input method is composing, Enter and Escape belong to it: they accept or cancel a
    // candidate and must not navigate.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      // Drops the typed text explicitly, since the field may keep the focus when there is no page,
      // and then no blur would do it.
      setTyped(undefined);
      onEscape();
    } else if (event.key === 'Enter') {
      event.preventDefault();
      // Text that was refused stays in the field, so that it can be corrected.
      if (navigate(field.value)) setTyped(undefined);
    }
  };
  return (
    <InputGroup
      className={mergeClasses(
        'mx-1 h-6.5 flex-1 bg-state-hover dark:bg-state-hover',
        !hasError && 'not-has-focus-visible:border-transparent',
      )}
    >
      <InputGroupInput
        ref={addressField}
        className="on-tint h-full px-2.5 text-xs"
        aria-label="URL"
        aria-invalid={hasError}
        placeholder="Enter URL"
        spellCheck={false}
        autoComplete="off"
        value={typed ?? currentAddress}
        onChange={(event) => setTyped(event.target.value)}
        onFocus={(event) => {
          // Starting from the current address holds the field still: a page that moves on
          // meanwhile doesn't replace the text under the person's hands.
          setTyped(currentAddress);
          // Read before the frame is requested, because React clears currentTarget once the
          // handler has returned.
          const field = event.currentTarget;
          requestAnimationFrame(() => {
            // Selecting takes the keyboard back from whoever has gone on, and the first letter from whoever has begun to type.
            if (document.activeElement === field && field.value === currentAddress) field.select();
          });
        }}
        onBlur={() => setTyped(undefined)}
        onKeyDown={onKeyDown}
      />
    </InputGroup>
  );
}
