import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

export const ApprovalMode = z.enum(['manual', 'auto']);
export type ApprovalMode = z.infer<typeof ApprovalMode>;

export const AutoApproveState = z.object({
  mode: ApprovalMode,
  /** The permission requests that are being answered for the person now, and so stay out of sight. */
  holding: z.array(z.string()),
});
export type AutoApproveState = z.infer<typeof AutoApproveState>;

export const autoApproveObject = defineDomainObject({
  id: 'vorn.chat/auto-approve',
  home: 'main',
  description: "Whether the agent's permission requests are answered automatically.",
  state: AutoApproveState,
  methods: {
    setMode: defineMethod(z.object({ mode: ApprovalMode }), noValue),
  },
});

type RequestMetadata = Readonly<Record<string, unknown>>;

/** Whether only the person may answer: the agent wants out of its sandbox or at protected configuration. */
export function isPersonOnlyRequest(metadata: RequestMetadata): boolean {
  return metadata.sandboxEscalation === true || metadata.configProtected === true;
}

/** Whether the person always sees the request, even one that is answered for them. */
export function isAlwaysShownRequest(metadata: RequestMetadata): boolean {
  return isPersonOnlyRequest(metadata) || metadata.skillShell === true;
}

interface ApprovalSituation {
  mode: ApprovalMode;
  signedIn: boolean;
}

/** Which requests are answered for the person at all. */
export function autoApproveMode({
  mode,
  signedIn,
  hasSignInTools,
}: ApprovalSituation & { hasSignInTools: boolean }): 'auto' | 'sign-in-only' | 'off' {
  if (mode === 'auto') return 'auto';
  return !signedIn && hasSignInTools ? 'sign-in-only' : 'off';
}

/** A tool that needs an account is let through while nobody is signed in: it then answers with its sign-in prompt. */
export function shouldAutoApprove(
  metadata: RequestMetadata,
  { mode, signedIn, matchesSignInTool }: ApprovalSituation & { matchesSignInTool: boolean },
): boolean {
  return !isAlwaysShownRequest(metadata) && (mode === 'auto' || (!signedIn && matchesSignInTool));
}
