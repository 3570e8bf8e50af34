/*
 * Decides whether a permission request counts as answered without the person. The verdict comes
 * from shouldAutoApprove, fed with the request's metadata, the mode, the sign-in state and whether
 * the permission belongs to a tool that requires an account. Registration offers the same decision
 * to other plugins through an extension point.
 */
import type { PluginSdk } from '@vorn/kernel';
import { type AutoApproveState, autoApproveObject, shouldAutoApprove, chatPlugin } from '@vorn/plugin-chat/contracts';
import { SIGNED_IN_CONTEXT_KEY, type ToolMetadata, toolPermissionName, toolPoint } from '@vorn/plugin-core/contracts';

interface AutoAnswerSituation {
  mode: AutoApproveState['mode'];
  signedIn: boolean;
  signInTools: ReadonlySet<string>;
}

/** The permissions that the tools ask for which need an account. */
export const signInToolPermissions = (
  tools: readonly { key: string; metadata: Pick<ToolMetadata, 'requiresSignIn'> }[],
): ReadonlySet<string> =>
  new Set(tools.filter(({ metadata }) => metadata.requiresSignIn).map(({ key }) => toolPermissionName(key)));

export const isAutoAnswered = (
  { permission, metadata }: { permission: string; metadata: Readonly<Record<string, unknown>> },
  { mode, signedIn, signInTools }: AutoAnswerSituation,
): boolean => shouldAutoApprove(metadata, { mode, signedIn, matchesSignInTool: signInTools.has(permission) });

/** Tells other plugins which requests the chat answers for the person. */
export function registerAutoApprove(sdk: PluginSdk): void {
  // The situation is read anew for each request, so a change of mode, sign-in or tools counts from
  // the next one on. Without the domain object the mode is 'manual'.
  sdk.extensions.implement(chatPlugin.permissionAutoAnswers['auto-approve'], (request) =>
    isAutoAnswered(request, {
      mode: sdk.domainObjects.get(autoApproveObject)?.getState().mode ?? 'manual',
      signedIn: sdk.context.get(SIGNED_IN_CONTEXT_KEY),
      signInTools: signInToolPermissions(sdk.extensions.list(toolPoint)),
    }),
  );
}
