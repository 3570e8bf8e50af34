import { ContributionView } from '@vorn/kernel/react';
import type { ToolRendererImplementation } from '@vorn/plugin-chat/contracts';
import { type ComponentProps, createContext, useContext, useMemo } from 'react';
import { useChatInteractions } from '../../pending/ChatInteractionsProvider';
import { resolveToolCallStatus } from '../../pending/resolveToolCallStatus';
import { callStatusOf, planRoleOf, type ToolCallPart } from '../activity/messageParts';
import { mcpAppOf } from '../mcp-app/mcpApps';
import { McpAppView } from '../mcp-app/McpAppView';
import { PlanCard } from '../plans/PlanCard';
import { ToolCallFallback } from './ToolCallFallback';
import { type ToolRenderer, toolRenderersOf, toToolCall } from './toolTraits';

type ViewProps = ComponentProps<ToolRendererImplementation['component']>;

interface RendererChain {
  part: ToolCallPart;
  /** Those that have not drawn yet. */
  renderers: readonly ToolRenderer[];
}

const ChainContext = createContext<RendererChain | undefined>(undefined);

/** Draws the call with the next renderer; the last one's `Original` is the plain line. */
function NextRenderer() {
  const chain = useContext(ChainContext);
  const interactions = useChatInteractions();
  const rest = useMemo(() => chain && { part: chain.part, renderers: chain.renderers.slice(1) }, [chain]);
  if (!chain) return null;
  const { part, renderers } = chain;
  const [renderer] = renderers;
  if (!renderer) {
    const app = mcpAppOf(part);
    return app ? <McpAppView {...{ part, app }} /> : <ToolCallFallback part={part} />;
  }
  const status = resolveToolCallStatus(callStatusOf(part), part.toolCallId, interactions);
  const props: ViewProps = { ...toToolCall(part), status, Original: NextRenderer };
  return (
    <ChainContext value={rest}>
      <ContributionView contribution={renderer} props={props} select={({ component }) => component} />
    </ChainContext>
  );
}

/** A tool call as plugins draw it, or else in one line. */
export function ToolCallView({ part }: { part: ToolCallPart }) {
  const renderers = toolRenderersOf(part.toolName);
  const chain = useMemo(() => ({ part, renderers }), [part, renderers]);
  const planRole = planRoleOf(part);
  if (planRole) return planRole === 'card' ? <PlanCard callId={part.toolCallId} /> : null;
  return (
    <ChainContext value={chain}>
      <NextRenderer />
    </ChainContext>
  );
}
