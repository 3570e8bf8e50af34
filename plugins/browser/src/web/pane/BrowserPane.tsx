/*
 * Shows one browser pane: the toolbar, an error line and the place where the web page is
 * displayed. The page's state comes from the shared pages object, while the view itself comes from
 * the guest hook, which is given the element to put it in. Commands and new addresses go out from
 * here and their results come back as page state. In between, the pane remembers where the person
 * is heading, so that the toolbar can show the new address at once. Focus moves between the
 * address field and the page, and the surrounding layout is told which of them takes the keyboard.
 */
import { type DomainObjectHandle, kernelOsObject, messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { Button, EmptyState, mergeClasses } from '@vorn/ui';
import { Globe, GlobeX, RefreshCw } from 'lucide-react';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import {
  type BrowserCommand,
  browserPageKey,
  browserPaneUrl,
  normalizeBrowserUrl,
  pagesObject,
  withoutSignIn,
} from '../../contracts';
import { BrowserToolbar } from './BrowserToolbar';
import { PAGE_KEYS } from './pageKeys';
import { useGuest } from './useGuest';

/**
 * Split in two so that the hooks of the real pane run only when there is a pages object for them.
 */
export function BrowserPaneEntry(props: PaneProps) {
  const pages = useDomainObject(pagesObject);
  return pages ? <BrowserPane {...props} pages={pages} /> : <BrowserUnavailable />;
}

const BrowserUnavailable = () => (
  <Notice icon={<Globe />} title="The browser isn't available here" description="Web pages open in the desktop app." />
);

const Notice = (props: ComponentProps<typeof EmptyState>) => (
  <EmptyState className="absolute inset-0 bg-background" {...props} />
);

interface BrowserPaneProps extends PaneProps {
  pages: DomainObjectHandle<typeof pagesObject>;
}

/** A web page with its address and what can be done with it. */
function BrowserPane({ pages, workSessionId, pane, visible, keyboardRef }: BrowserPaneProps) {
  const key = browserPageKey(workSessionId, pane.id);
  // Selects this pane's page alone, so that changes of other pages need not draw this pane again.
  const page = useDomainState(pagesObject, (state) => state.pages[key]);
  const os = useDomainObject(kernelOsObject);
  const [error, setError] = useState<string>();
  const place = useRef<HTMLDivElement>(null);
  const addressField = useRef<HTMLInputElement>(null);
  const paneAddress = browserPaneUrl(pane);
  const { view, isAttached, goTo } = useGuest({
    pages,
    workSessionId,
    paneId: pane.id,
    startAddress: paneAddress,
    place,
    onError: setError,
    onKey(chord) {
      // A chord without an entry gives undefined and does nothing here. "address" is handled in
      // the window, since it moves the focus and is no command for the page.
      const command = PAGE_KEYS[chord];
      if (command === 'address') addressField.current?.focus();
      else if (command) run(command);
    },
  });
  // Until the page reports an address, the one stored with the pane is shown; both can be empty in
  // a new pane.
  const shownAddress = page?.url || paneAddress;
  const isLoading = page?.loading ?? false;
  /** Where the person goes next, until the page is another one or the load has ended. */
  const [next, setNext] = useState<{ address: string; from: string }>();
  const [wasLoading, setWasLoading] = useState(isLoading);
  // State is set during rendering, which React allows when a condition ends it: the second pass
  // finds both values equal. Doing it here and not in an effect avoids drawing the outdated
  // address once after the load has ended.
  if (isLoading !== wasLoading) {
    setWasLoading(isLoading);
    if (!isLoading) setNext(undefined);
  }
  const isOnItsWay = next?.from === shownAddress;
  const currentAddress = isOnItsWay ? next.address : shownAddress;
  const hasPage = currentAddress !== '';
  // A page that is loaded again may first ask whether to send its form once more.
  const isShown = visible && hasPage && (isLoading || !page?.failure);

  // Runs again when the view arrives, because the wanted visibility may have been settled before
  // there was a view.
  useEffect(() => view?.setShown(isShown), [view, isShown]);
  // With an address but no view yet this is undefined, and the layout gets null below. A pane
  // without a page offers its address field instead.
  const pagePlace = hasPage ? view?.keyboardPlace : undefined;
  useEffect(() => {
    // The address field stays the place when the view comes: by then the person may have gone on from it.
    keyboardRef(hasPage ? (pagePlace ?? null) : addressField.current);
    return () => keyboardRef(null);
  }, [keyboardRef, hasPage, pagePlace]);

  // Without preventScroll, focusing the page could make the browser scroll the layout around it.
  const goToPage = () => view?.keyboardPlace.focus({ preventScroll: true });
  const address = { workSessionId, paneId: pane.id };
  const run = (command: BrowserCommand) => {
    // What went wrong before may be mended by it.
    setError(undefined);
    pages.methods
      .command({ ...address, command })
      .catch((failure: unknown) => setError(messageOf(failure, 'Unable to run browser command.')));
  };
  const navigate = (text: string): boolean => {
    let url: string;
    try {
      // Text that is no address throws here, before anything has changed, and false tells the
      // address bar to keep what was typed.
      url = normalizeBrowserUrl(text);
    } catch (failure) {
      setError(messageOf(failure, 'Enter a valid URL.'));
      return false;
    }
    setError(undefined);
    // The toolbar gets the address without sign-in details, while goTo below receives the full
    // one.
    setNext({ address: withoutSignIn(url), from: shownAddress });
    goTo(url).catch((failure: unknown) => {
      // No load will end this attempt, so the target is dropped here and the toolbar returns to
      // the page's address.
      setNext(undefined);
      setError(messageOf(failure, 'Unable to navigate.'));
    });
    // The page has the keyboard now, or will have it.
    addressField.current?.blur();
    goToPage();
    return true;
  };
  const openInDefaultBrowser = async () => {
    // A missing system object, a refusal and a rejected call all end in the same message.
    const isTaken = await os?.methods.openExternal({ url: currentAddress }).catch(() => false);
    if (!isTaken) setError('Unable to open this page in your default browser.');
  };

  return (
    <div className="flex size-full flex-col" aria-busy={!isAttached}>
      <BrowserToolbar
        {...{ page, currentAddress, hasPage, isAttached, addressField, run, navigate }}
        hasError={error !== undefined}
        onEscape={() => {
          // Escape also dismisses the error. With no page to go to, the keyboard stays in the
          // address field.
          setError(undefined);
          if (hasPage) goToPage();
        }}
        onLeave={goToPage}
        onOpenInDefaultBrowser={() => void openInDefaultBrowser()}
      />
      {error !== undefined && (
        <div
          role="alert"
          className="flex min-h-8 flex-none items-center border-b border-border-subtle px-3 py-1.5 text-xs text-destructive"
        >
          {error}
        </div>
      )}
      <div className="relative min-h-0 flex-1 overflow-hidden">
        {/* What the browser itself draws of a failure is not shown. */}
        <div ref={place} className={mergeClasses('absolute inset-0', page?.failure && 'opacity-0')} hidden={!hasPage} />
        {!hasPage && <Notice icon={<Globe />} title="No page open" description="Enter a URL to start browsing." />}
        {page?.failure && !isOnItsWay && (
          <Notice
            icon={<GlobeX />}
            title="Could not load this page"
            description={page.failure.description}
            role="alert"
          >
            <Button variant="outline" size="sm" onClick={() => run('reload')}>
              <RefreshCw data-icon="inline-start" />
              Try again
            </Button>
          </Notice>
        )}
      </div>
    </div>
  );
}
