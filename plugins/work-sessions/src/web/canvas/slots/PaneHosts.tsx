import type { Arrangement, Layout } from '@vorn/plugin-work-sessions/contracts';
import { type ReactNode, useInsertionEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { displacedPanes } from './displacedPanes';

type Hosts = Map<string, HTMLElement>;

/** Moves an element without taking it out of the document, so that frames inside stay loaded. */
function moveInto(parent: Element, element: HTMLElement): void {
  if (element.isConnected && parent.isConnected) parent.moveBefore(element, null);
  else parent.append(element);
}

/** What the browser forgets of moved elements: how far they are scrolled, and the caret in text that is no field. */
function rememberView(hosts: readonly HTMLElement[]): () => void {
  const scrolled = hosts
    .flatMap((host) => Array.from(host.querySelectorAll('*')))
    .filter(({ scrollTop, scrollLeft }) => scrollTop !== 0 || scrollLeft !== 0)
    .map((element) => ({ element, top: element.scrollTop, left: element.scrollLeft }));

  const { activeElement } = document;
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  const isEditing = activeElement instanceof HTMLElement && activeElement.isContentEditable;
  const hasCaret = isEditing && hosts.some((host) => host.contains(activeElement));
  return () => {
    for (const { element, top, left } of scrolled) element.scrollTo({ top, left, behavior: 'instant' });
    if (hasCaret && anchorNode && focusNode) {
      selection?.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
    }
  };
}

interface PanePlacesProps {
  layout: Layout;
  arrangement: Arrangement;
  paneIds: readonly string[];
  hosts: Hosts;
}

/**
 * Keeps the element of each pane in the pane's slot. React removes and inserts what it moves, and a frame then loads
 * anew; so the elements wait beside the slots while React works. Of all effects only those for insertions come before it
 * changes what stands behind them, also in a session that is hidden.
 */
function PanePlaces({ layout, arrangement, paneIds, hosts }: PanePlacesProps) {
  const parking = useRef<HTMLDivElement | null>(null);
  const restoreViews = useRef<(() => void)[]>([]);
  const drawn = useRef({ layout, arrangement });

  useInsertionEffect(() => {
    const displaced = displacedPanes(drawn.current, { layout, arrangement }).flatMap((id) => hosts.get(id) ?? []);
    drawn.current = { layout, arrangement };
    if (!parking.current || displaced.length === 0) return;
    restoreViews.current.push(rememberView(displaced));
    for (const host of displaced) moveInto(parking.current, host);
  }, [layout, arrangement, hosts]);

  useLayoutEffect(() => {
    const canvas = parking.current?.parentElement;
    for (const [id, host] of hosts) {
      if (!paneIds.includes(id)) {
        host.remove();
        hosts.delete(id);
      } else if (!host.isConnected || host.parentElement?.dataset.paneSlot !== id) {
        const slot = canvas?.querySelector(`[data-pane-slot="${CSS.escape(id)}"]`);
        if (slot) moveInto(slot, host);
      }
    }
    for (const restoreView of restoreViews.current.splice(0)) restoreView();
  });

  return (
    <div
      // Kept also while the session is hidden, when React takes refs back.
      ref={(element) => void (parking.current = element ?? parking.current)}
      aria-hidden
      className="pointer-events-none invisible absolute inset-0 overflow-hidden"
    />
  );
}

function createHost(): HTMLElement {
  const host = document.createElement('div');
  host.style.display = 'contents';
  return host;
}

interface PaneHostsProps extends Omit<PanePlacesProps, 'hosts'> {
  renderPane: (paneId: string) => ReactNode;
}

/**
 * Draws the panes, each into an element of its own that lasts as long as the pane and goes where its slot is. It stands
 * first in the canvas: the elements are then in place before anything in a pane measures itself.
 */
export function PaneHosts({ renderPane, ...places }: PaneHostsProps) {
  const [hosts] = useState<Hosts>(() => new Map());
  return (
    <>
      <PanePlaces {...places} hosts={hosts} />
      {places.paneIds.map((id) => {
        const host = hosts.get(id) ?? createHost();
        hosts.set(id, host);
        return createPortal(renderPane(id), host, id);
      })}
    </>
  );
}

/** The place where a pane's element belongs. */
export const PaneContentSlot = ({ paneId }: { paneId: string }) => <div data-pane-slot={paneId} className="contents" />;
