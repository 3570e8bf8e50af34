import { useContextKey } from '@vorn/kernel/react';
import { useSidebar } from '@vorn/ui';
import { type MotionValue, useTransform } from 'motion/react';

/** Distances of the frame in CSS pixels. */
export const SPACE = {
  /** Around the page. */
  edge: 8,
  /** Before the first word of the top bar, beside an open sidebar. */
  title: 12,
  /** From the left of the sidebar's button to what follows it. */
  toggle: 36,
  /** From the left of one button in the corner to the next one. */
  button: 30,
} as const;

/** Where the sidebar's button stands. On macOS the window's own buttons have the corner. */
export function useToggleLeft(): number {
  const isMac = useContextKey('kernel/mac');
  const isDesktop = useContextKey('kernel/zudovuz');
  return isMac && isDesktop ? 84 : 12;
}

/** Where no system draws a menu bar, the menu stands behind a button of the window. */
export function useHasMenuButton(): boolean {
  const isMac = useContextKey('kernel/mac');
  const isDesktop = useContextKey('kernel/zudovuz');
  return isDesktop && !isMac;
}

/** Where the buttons in the window's top left corner end. */
export function useCornerEnd(): number {
  return useToggleLeft() + SPACE.toggle + (useHasMenuButton() ? SPACE.button : 0);
}

/** A distance that goes from one value to the other as the sidebar opens. */
export function useSidebarSpace(closed: number, open: number): MotionValue<number> {
  const { progress } = useSidebar();
  return useTransform(progress, (share) => closed + (open - closed) * share);
}
