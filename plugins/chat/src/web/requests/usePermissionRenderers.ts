/*
 * Gathers what plugins contribute about a permission request and turns it into what its display
 * needs. A raw request is first widened with the key of the matching tool and the arguments of its
 * call; that result is then matched against the contributed renderers, whose answers are merged
 * into one policy. Both steps are memoized by identity, so a request object rebuilt on each render
 * would be worked out anew each time. Warnings for options skip the matching and ask every
 * contribution.
 */
import { useAui } from '@assistant-ui/react';
import type { ContributionOf } from '@vorn/kernel';
import { useContributions } from '@vorn/kernel/react';
import {
  type PermissionRendererImplementation,
  permissionRendererMatches,
  permissionRendererPoint,
  type RendererPermissionRequest,
} from '@vorn/plugin-chat/contracts';
import { toolPermissionName, toolPoint } from '@vorn/plugin-core/contracts';
import { useMemo } from 'react';
import type { PermissionRequest } from '../runtime/state/requests';

/** The request as plugins see it that know the tool. */
export function useRendererRequest(request: PermissionRequest): RendererPermissionRequest {
  const aui = useAui();
  const tools = useContributions(toolPoint);
  return useMemo(() => {
    const { permission, patterns, metadata, tool, toolInput } = request;
    const toolKey = tools.find(({ key }) => toolPermissionName(key) === permission)?.key;
    const parts = aui
      .thread()
      .getState()
      .messages.flatMap(({ content }) => [...content]);
    const call = parts.find((part) => part.type === 'tool-call' && part.toolCallId === tool?.callID);
    // Without a matching tool the toolKey property is absent rather than undefined. The arguments
    // come from the thread's tool call with the same call id, or else from the request's own
    // toolInput.
    return {
      permission,
      ...(toolKey !== undefined && { toolKey }),
      patterns: patterns.filter((pattern) => pattern !== '*'),
      metadata,
      args: call?.type === 'tool-call' ? call.args : toolInput,
    };
  }, [aui, tools, request]);
}

type PermissionRenderer = ContributionOf<typeof permissionRendererPoint>;

/** What plugins say about how the request is shown. */
function permissionPolicy(renderers: readonly PermissionRenderer[], request: RendererPermissionRequest) {
  const matching = renderers.filter(
    ({ metadata, implementation }) => implementation && permissionRendererMatches(metadata, request),
  );
  const answers = <Answer>(ask: (renderer: PermissionRendererImplementation) => Answer) =>
    matching.flatMap(({ implementation }) => (implementation ? [ask(implementation)] : []));
  // The first title in the order of the contributions wins. For the two flags only an explicit
  // false counts: undefined and true together allow, a single false forbids, and with no matching
  // renderer both stay true.
  return {
    title: answers((renderer) => renderer.permissionTitle?.(request)).find((title) => title !== undefined),
    allowAlways: !answers((renderer) => renderer.allowAlways?.(request)).includes(false),
    showPatterns: !answers((renderer) => renderer.showPatterns?.(request)).includes(false),
    details: matching.filter(({ implementation }) => implementation?.PermissionDetail),
  };
}

export function usePermissionPolicy(request: RendererPermissionRequest) {
  const renderers = useContributions(permissionRendererPoint);
  return useMemo(() => permissionPolicy(renderers, request), [renderers, request]);
}

/** The warnings that plugins have for an option of a question, each once. */
export function useOptionWarnings(): (option: { label: string; description?: string }) => string[] {
  const contributions = useContributions(permissionRendererPoint);
  return (option) => {
    const warnings = contributions.flatMap(({ implementation }) => implementation?.optionWarning?.(option) ?? []);
    return [...new Set(warnings)];
  };
}
