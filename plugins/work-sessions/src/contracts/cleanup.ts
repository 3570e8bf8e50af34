import {
  defineDomainObject,
  defineExtensionPoint,
  defineMethod,
  flagContextKey,
  implementedIn,
  type Disposer,
} from '@vorn/kernel';
import { z } from 'zod';
import type { WorkSession } from './sessions';
import type { CleanupSectionImplementation } from './views';

export const DAY_MS = 86_400_000;

/** The feature flag that turns automatic cleanup on, of sessions and of worktrees. */
export const SESSION_CLEANUP_FLAG = 'session-cleanup';
export const SESSION_CLEANUP_CONTEXT_KEY = flagContextKey(SESSION_CLEANUP_FLAG);

/** The key of the rule for sessions that were left alone for some days. */
export const INACTIVE_CLEANUP_RULE = 'vorn.work-sessions/inactive';

export const CleanupAction = z.enum(['off', 'archive', 'delete']);
export type CleanupAction = z.infer<typeof CleanupAction>;

/** Both maps are keyed by the key of a rule's contribution. */
export const SessionCleanupSettings = z.object({
  rules: z.record(z.string(), z.boolean()),
  actions: z.record(z.string(), CleanupAction),
  inactiveDays: z.int().min(1).max(365),
});
export type SessionCleanupSettings = z.infer<typeof SessionCleanupSettings>;

export const defaultSessionCleanupSettings: SessionCleanupSettings = { rules: {}, actions: {}, inactiveDays: 7 };

export const SessionCleanupPatch = SessionCleanupSettings.partial();
export type SessionCleanupPatch = z.infer<typeof SessionCleanupPatch>;

export const sessionCleanupObject = defineDomainObject({
  id: 'vorn.work-sessions/session-cleanup',
  home: 'main',
  description:
    'Which automatic session cleanup rules apply, whether they archive or delete, and after how many idle days.',
  state: SessionCleanupSettings,
  methods: {
    update: defineMethod(SessionCleanupPatch, SessionCleanupSettings),
    /** How many sessions would be deleted at once if the patch were applied. */
    preview: defineMethod(SessionCleanupPatch, z.object({ deleteCount: z.int().min(0) })),
  },
});

export const CleanupRuleMetadata = z.object({
  title: z.string(),
  description: z.string().optional(),
  /** Otherwise the rule archives whenever its parents are on. */
  configurable: z.boolean().default(true),
  /** A configurable rule archives before the user has chosen anything. */
  defaultEnabled: z.boolean().default(false),
  /** The key of a rule without which this one is off. */
  parent: z.string().optional(),
});
export type CleanupRuleMetadata = z.infer<typeof CleanupRuleMetadata>;

export interface CleanupRuleInput {
  workSession: WorkSession;
  /** The time of the pass. */
  now: number;
  /** When the user last wrote in the session; its last change when that is not known. */
  userActivityAt: number;
}

export type CleanupVerdict = { verdict: 'match'; reason: string } | { verdict: 'keep' };

export interface CleanupRule {
  /** Null: no opinion. `keep` overrules every match. */
  evaluate(input: CleanupRuleInput): CleanupVerdict | null;
  /** Calls back when the rule's answers may have changed. */
  subscribe?(listener: () => void): Disposer;
}

export const sessionCleanupRulePoint = defineExtensionPoint({
  id: 'vorn.work-sessions/session-cleanup-rule',
  kind: 'additive',
  description: 'When a work session is cleaned up automatically, or kept from it.',
  metadata: CleanupRuleMetadata,
  implementation: implementedIn<CleanupRule>('main'),
});

/** The number that a person typed, or undefined unless it is whole and within the bounds. */
export function parseCleanupDays(text: string, { min, max }: { min: number; max: number }): number | undefined {
  const digits = text.trim();
  const days = /^\d+$/.test(digits) ? Number(digits) : NaN;
  return days >= min && days <= max ? days : undefined;
}

const CleanupSectionMetadata = z.object({ title: z.string().min(1), description: z.string().optional() });

export const cleanupSectionPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/cleanup-section',
  kind: 'additive',
  description: 'A section on the Cleanup settings page.',
  metadata: CleanupSectionMetadata,
  implementation: implementedIn<CleanupSectionImplementation>('renderer'),
});

interface KeyedRule {
  key: string;
  metadata: Pick<CleanupRuleMetadata, 'configurable' | 'defaultEnabled' | 'parent'>;
}
type ChosenActions = Pick<SessionCleanupSettings, 'rules'> & Partial<Pick<SessionCleanupSettings, 'actions'>>;

/** What a rule does under the settings. A rule whose parents are missing, off or in a circle is off. */
export function resolveCleanupAction(
  rules: readonly KeyedRule[],
  key: string,
  settings: ChosenActions,
  visited: ReadonlySet<string> = new Set(),
): CleanupAction {
  const rule = rules.find((candidate) => candidate.key === key);
  if (!rule || visited.has(key)) return 'off';
  const { parent } = rule.metadata;
  const action = ownAction(rule, settings);
  if (action === 'off' || parent === undefined) return action;
  return isCleanupRuleEnabled(rules, parent, settings, new Set([...visited, key])) ? action : 'off';
}

export function isCleanupRuleEnabled(...rule: Parameters<typeof resolveCleanupAction>): boolean {
  return resolveCleanupAction(...rule) !== 'off';
}

function ownAction({ key, metadata }: KeyedRule, { rules, actions = {} }: ChosenActions): CleanupAction {
  if (!metadata.configurable) return 'archive';
  return actions[key] ?? ((rules[key] ?? metadata.defaultEnabled) ? 'archive' : 'off');
}

/** Lays a patch over the settings and keeps `rules` and `actions` in step: what one turns on or off, the other does. */
export function mergeCleanupSettings(
  current: SessionCleanupSettings,
  patch: SessionCleanupPatch,
): SessionCleanupSettings {
  const rules = { ...current.rules, ...patch.rules };
  const actions = { ...current.actions };
  for (const [key, enabled] of Object.entries(patch.rules ?? {})) {
    if (actions[key] === undefined) continue;
    if (!enabled) actions[key] = 'off';
    else if (actions[key] === 'off') actions[key] = 'archive';
  }
  for (const [key, action] of Object.entries(patch.actions ?? {})) {
    actions[key] = action;
    rules[key] = action !== 'off';
  }
  return { rules, actions, inactiveDays: patch.inactiveDays ?? current.inactiveDays };
}
