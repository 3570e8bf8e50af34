import { useContextKey, useContributions, useDomainState } from '@vorn/kernel/react';
import { autoApproveObject } from '@vorn/plugin-chat/contracts';
import { SIGNED_IN_CONTEXT_KEY, toolPoint } from '@vorn/plugin-core/contracts';
import { AUTO_ANSWER_REVEAL_MS } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { PermissionRequest } from '../runtime/state/requests';
import { isAutoAnswered, signInToolPermissions } from './autoAnswer';

const NONE: readonly string[] = [];

/**
 * The requests that a person should see. Those that are about to be answered for them stay out of sight, but not for
 * longer than a few seconds: then nobody has answered, and the person must.
 */
export function useHeldPermissionFilter(requests: readonly PermissionRequest[]): readonly PermissionRequest[] {
  const holding = useDomainState(autoApproveObject, (state) => state.holding) ?? NONE;
  const mode = useDomainState(autoApproveObject, (state) => state.mode) ?? 'manual';
  const signedIn = useContextKey(SIGNED_IN_CONTEXT_KEY);
  const tools = useContributions(toolPoint);
  const signInTools = useMemo(() => signInToolPermissions(tools), [tools]);
  const [now, setNow] = useState(() => Date.now());

  // A request that the main process let go of has not been answered: it shows at once.
  const released = useRef(new Set<string>()).current;
  const heldBefore = useRef(holding);
  if (heldBefore.current !== holding) {
    for (const id of heldBefore.current) if (!holding.includes(id)) released.add(id);
    heldBefore.current = holding;
  }

  const isAwaited = (request: PermissionRequest) =>
    !released.has(request.id) &&
    Math.max(now, request.askedAt) - request.askedAt < AUTO_ANSWER_REVEAL_MS &&
    isAutoAnswered(request, { mode, signedIn, signInTools });
  const awaited = requests.filter((request) => !holding.includes(request.id) && isAwaited(request));
  const deadline = Math.min(...awaited.map(({ askedAt }) => askedAt + AUTO_ANSWER_REVEAL_MS));

  useEffect(() => {
    if (deadline === Infinity) return undefined;
    const timer = setTimeout(() => setNow(Date.now()), Math.max(0, deadline - Date.now()));
    return () => clearTimeout(timer);
  }, [deadline]);

  const shown = requests.filter((request) => !holding.includes(request.id) && !awaited.includes(request));
  return shown.length === requests.length ? requests : shown;
}
