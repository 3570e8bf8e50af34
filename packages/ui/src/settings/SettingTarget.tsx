import { useContext, useEffect, useState } from 'react';
import type { PartProps } from '../styling/styledPart';
import { prefersReducedMotion, scrollIntoScrollParent } from './scrollIntoScrollParent';
import { SettingTargetContext } from './settingsContexts';

const RING_MS = 2000;
/** How many frames a control has to come into sight. */
const PATIENCE = 60;
const CONTROLS = ':is(button, input, select, textarea):enabled, a[href], [tabindex]';

function showRing(element: HTMLElement): void {
  const ring = { outline: '2px solid var(--ring)', outlineOffset: '-2px', borderRadius: 'var(--radius-lg)' };
  element.animate([ring, { ...ring, offset: 0.6 }, { ...ring, outlineColor: 'transparent' }], {
    duration: prefersReducedMotion() ? 1 : RING_MS,
    easing: 'ease-out',
  });
}

/** A setting's own control comes first in it, before what resets it or turns it off. Answers whether one can be used. */
export function focusFirstControl(element: Element | null): boolean {
  const controls = element?.querySelectorAll<HTMLElement>(CONTROLS) ?? [];
  const control =
    [...controls].find(
      (candidate) => candidate.tabIndex !== -1 && candidate.checkVisibility({ visibilityProperty: true }),
    ) ?? element?.closest<HTMLElement>('button:enabled');
  control?.focus({ preventScroll: true });
  return Boolean(control);
}

/**
 * The properties of the element that holds one setting. When a search leads to the setting, its element comes into view,
 * shows a ring and hands the keyboard to its first control. The id is the key of its `vorn.shell/setting` contribution.
 */
export function useSettingTarget(id: string) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const { target, onReached } = useContext(SettingTargetContext);
  const isTarget = target === id;
  useEffect(() => {
    if (!element || !isTarget) return undefined;
    // Some controls show only after they have measured themselves, or once their values are there.
    const handOver = (attemptsLeft: number) => {
      if (focusFirstControl(element) || attemptsLeft === 0) onReached();
      else frame = requestAnimationFrame(() => handOver(attemptsLeft - 1));
    };
    let frame = requestAnimationFrame(() => {
      scrollIntoScrollParent(element, { block: 'center' });
      showRing(element);
      handOver(PATIENCE);
    });
    return () => cancelAnimationFrame(frame);
  }, [element, isTarget, onReached]);
  return { ref: setElement, 'data-setting': id };
}

/** An element that holds one setting, so that a search finds it. */
export const SettingTarget = ({ setting, ...props }: PartProps<'div'> & { setting: string }) => (
  <div {...props} {...useSettingTarget(setting)} />
);
