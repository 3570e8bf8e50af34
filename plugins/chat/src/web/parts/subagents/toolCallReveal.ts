import { create } from 'zustand';

interface ToolCallReveal {
  request: { toolCallId: string; nonce: number } | null;
  /** Brings a call into view, wherever it is folded away. */
  reveal(toolCallId: string): void;
  /** Ends the request when it is still that one. */
  settle(nonce: number): void;
}

export const useToolCallReveal = create<ToolCallReveal>((set) => ({
  request: null,
  reveal: (toolCallId) => set(({ request }) => ({ request: { toolCallId, nonce: (request?.nonce ?? 0) + 1 } })),
  settle: (nonce) => set(({ request }) => (request?.nonce === nonce ? { request: null } : {})),
}));

/** The request, when it is for one of the calls. */
export const useRevealNonce = (toolCallIds: readonly string[]): number | null =>
  useToolCallReveal(({ request }) => (request && toolCallIds.includes(request.toolCallId) ? request.nonce : null));
