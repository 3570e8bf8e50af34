/*
 * Declares the places in the window's frame that plugins can fill, from the main area and sidebars
 * to dialogs and take-overs. Each point pairs an id with a kind, `exclusive` or `additive`, and
 * most add a schema for the metadata a contribution gives. The implementations all belong to the
 * renderer, and their types state which component or object a place expects.
 */
import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import type { ComponentType } from 'react';
import { z } from 'zod';
import type {
  MainImplementation,
  OverlayProps,
  RightSidebarPanelImplementation,
  StatusBarItemImplementation,
} from './views';

/**
 * Shared by the points whose component is given no props of its own by this contract.
 */
const inWindow = implementedIn<ComponentType>('renderer');
const Title = z.object({ title: z.string().min(1) });

export const mainPoint = defineExtensionPoint({
  id: 'vorn.shell/main',
  kind: 'exclusive',
  description: 'The main area of the window, shown when the app opens.',
  metadata: z.object({ title: z.string().optional() }),
  implementation: implementedIn<MainImplementation>('renderer'),
});

export const leftSidebarPoint = defineExtensionPoint({
  id: 'vorn.shell/left-sidebar',
  kind: 'exclusive',
  description: "The left sidebar's body.",
  implementation: inWindow,
});

export const sidebarNoticePoint = defineExtensionPoint({
  id: 'vorn.shell/sidebar-notice',
  kind: 'additive',
  description: 'Something to act on, at the foot of the left sidebar.',
  implementation: inWindow,
});

/**
 * `{ title: 'X' }` is enough as metadata and becomes a `view` aligned to the `end`. The
 * implementation is optional here, unlike at the other points, because an item may just run its
 * `command`.
 */
export const statusBarItemPoint = defineExtensionPoint({
  id: 'vorn.shell/status-bar-item',
  kind: 'additive',
  description: "Ambient status in the window's status bar: a view, an action or a popover.",
  metadata: Title.extend({
    kind: z.enum(['view', 'action', 'popover']).default('view'),
    align: z.enum(['start', 'end']).default('end'),
    /** What an item without an implementation runs. */
    command: z.string().optional(),
  }),
  implementation: implementedIn<StatusBarItemImplementation>('renderer', { required: false }),
});

export const topBarTitlePoint = defineExtensionPoint({
  id: 'vorn.shell/top-bar-title',
  kind: 'exclusive',
  description: "What names the main area in the window's top bar, in place of its title.",
  implementation: inWindow,
});

export const topBarActionPoint = defineExtensionPoint({
  id: 'vorn.shell/top-bar-action',
  kind: 'additive',
  description: "Actions at the right of the window's top bar.",
  implementation: inWindow,
});

/**
 * The lower bound, in CSS pixels, for the first width that a panel may ask for: 280 passes, 279 or
 * a fraction is refused.
 */
export const RIGHT_SIDEBAR_MIN_WIDTH = 280;

export const rightSidebarPanelPoint = defineExtensionPoint({
  id: 'vorn.shell/right-sidebar-panel',
  kind: 'additive',
  description: 'A panel in the right sidebar, opened from its icon in the rail.',
  /** `width` is the panel's first width in CSS pixels. */
  metadata: Title.extend({ width: z.int().min(RIGHT_SIDEBAR_MIN_WIDTH).optional() }),
  implementation: implementedIn<RightSidebarPanelImplementation>('renderer'),
});

/**
 * The component gets `OverlayProps`, the same contract as for a take-over, so both kinds of
 * overlay are written alike.
 */
export const dialogPoint = defineExtensionPoint({
  id: 'vorn.shell/dialog',
  kind: 'additive',
  description: 'An app-wide dialog opened by command.',
  metadata: Title,
  implementation: implementedIn<ComponentType<OverlayProps>>('renderer'),
});

export const takeoverPoint = defineExtensionPoint({
  id: 'vorn.shell/takeover',
  kind: 'additive',
  description: 'A full-window take-over of the frame, opened by key.',
  metadata: Title,
  implementation: implementedIn<ComponentType<OverlayProps>>('renderer'),
});
