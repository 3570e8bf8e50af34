import { homedir } from 'node:os';
import type { Breadcrumb, Envelope, Event } from '@sentry/core';
import { FILTERED, redactHomePaths, redactSecrets } from './redactSecrets';
import { isSecretKeyName } from './secretNames';

/** Below this depth nothing is looked at, and nothing is sent. */
const SCRUB_MAX_DEPTH = 12;

type Container = Record<string, unknown> | unknown[];

const isContainer = (value: unknown): value is Container =>
  typeof value === 'object' && value !== null && !ArrayBuffer.isView(value) && !(value instanceof ArrayBuffer);

const redact = (text: string) => redactHomePaths(redactSecrets(text), homedir());

function scrubValue(value: unknown, depth: number, seen: Set<object>): unknown {
  if (typeof value === 'string') return redact(value);
  if (!isContainer(value)) return value;
  if (depth > SCRUB_MAX_DEPTH) return FILTERED;
  scrubInPlace(value, depth, seen);
  return value;
}

function scrubInPlace(container: Container, depth: number, seen: Set<object>): void {
  if (seen.has(container)) return;
  seen.add(container);
  if (Array.isArray(container)) {
    for (const [index, value] of container.entries()) container[index] = scrubValue(value, depth + 1, seen);
    return;
  }
  for (const [key, value] of Object.entries(container)) {
    const attribute = isContainer(value) && 'value' in value ? value : undefined;
    if (!isSecretKeyName(key, attribute ? attribute.value : value)) {
      container[key] = scrubValue(value, depth + 1, seen);
    } else container[key] = attribute ? { type: 'string', value: FILTERED } : FILTERED;
  }
}

/** Takes out of a report who somebody is, what they typed and what is secret. */
export function scrubCrashEvent<Report extends Event>(event: Report): Report {
  delete event.server_name;
  delete event.contexts?.device?.name;
  for (const field of ['ip_address', 'email', 'username', 'name']) delete event.user?.[field];
  if (event.breadcrumbs) event.breadcrumbs = event.breadcrumbs.filter(({ category }) => category !== 'console');
  const { threads } = event as { threads?: { values?: Traced[] } };
  const traced: Traced[] = [...(event.exception?.values ?? []), ...(threads?.values ?? [])];
  for (const { stacktrace } of traced) for (const frame of stacktrace?.frames ?? []) delete frame.vars;
  scrubInPlace(event as unknown as Container, 0, new Set());
  return event;
}

interface Traced {
  stacktrace?: { frames?: { vars?: unknown }[] };
}

export function scrubBreadcrumb(breadcrumb: Breadcrumb): Breadcrumb | null {
  if (breadcrumb.category === 'console') return null;
  scrubInPlace(breadcrumb as Container, 0, new Set());
  return breadcrumb;
}

const REPORTS = new Set(['event', 'transaction', 'feedback']);

/** The last look at what is about to leave the computer. */
export function scrubEnvelope(envelope: Envelope): Envelope {
  const [header, items] = envelope as unknown as [{ trace?: { transaction?: unknown } }, [{ type: string }, unknown][]];
  if (typeof header.trace?.transaction === 'string') header.trace.transaction = redact(header.trace.transaction);
  for (const item of items) {
    const [{ type }, payload] = item;
    const isReport = REPORTS.has(type) && isContainer(payload);
    item[1] = isReport ? scrubCrashEvent(payload as Event) : scrubValue(payload, 0, new Set());
  }
  return envelope;
}
