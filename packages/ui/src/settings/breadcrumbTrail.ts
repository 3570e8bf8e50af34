import { createContext, useContext, useLayoutEffect, useRef } from 'react';

export interface SettingsCrumb {
  label: string;
  onSelect?: (() => void) | undefined;
}

interface BreadcrumbOptions {
  /** Makes the page's own crumb a button, which usually leads back to its first level. */
  onSectionSelect?: (() => void) | undefined;
}

/** What a page adds to the breadcrumbs. */
export interface RegisteredCrumbs extends BreadcrumbOptions {
  crumbs: readonly SettingsCrumb[];
}

export interface BreadcrumbTrail {
  get: () => RegisteredCrumbs | undefined;
  set: (value: RegisteredCrumbs | undefined) => void;
  subscribe: (listener: () => void) => () => void;
}

/** Joins the page that names what it shows with the frame that draws it. */
export function createBreadcrumbTrail(): BreadcrumbTrail {
  let registered: RegisteredCrumbs | undefined;
  const listeners = new Set<() => void>();
  return {
    get: () => registered,
    set(value) {
      registered = value;
      for (const listener of Array.from(listeners)) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

export const BreadcrumbTrailContext = createContext<BreadcrumbTrail | undefined>(undefined);

/** For a page that shows something within itself: the last crumb names it, those before lead back. */
export function useSettingsBreadcrumbs(crumbs: readonly SettingsCrumb[], options: BreadcrumbOptions = {}): void {
  const trail = useContext(BreadcrumbTrailContext);
  const latest = useRef({ crumbs, options });
  useLayoutEffect(() => {
    latest.current = { crumbs, options };
  });
  const shape = JSON.stringify({
    crumbs: crumbs.map(({ label, onSelect }) => ({ label, isButton: onSelect !== undefined })),
    hasSectionSelect: options.onSectionSelect !== undefined,
  });
  useLayoutEffect(() => {
    if (!trail) return undefined;
    // Callbacks are new at every render; what is registered always calls the latest.
    const { crumbs: current, options: given } = latest.current;
    trail.set({
      crumbs: current.map(({ label, onSelect }, index) => ({
        label,
        ...(onSelect && { onSelect: () => latest.current.crumbs[index]?.onSelect?.() }),
      })),
      ...(given.onSectionSelect && { onSectionSelect: () => latest.current.options.onSectionSelect?.() }),
    });
    return () => trail.set(undefined);
  }, [trail, shape]);
}
