/*
 * Loads the page of a tool call's MCP app through the bridge and gives it to McpAppFrame with the
 * call's arguments and result. Until there is a bridge the query is disabled, so the spinner
 * stands for both waiting for the connection and loading. A failed load shows an alert instead.
 */
import { useQuery } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { Alert, AlertDescription, AlertTitle, Spinner } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import type { ToolCallPart } from '../activity/messageParts';
import { McpAppFrame } from './McpAppFrame';
import type { mcpAppOf } from './mcpApps';
import { useMcpAppBridge } from './useMcpAppBridge';

interface McpAppViewProps {
  part: ToolCallPart;
  app: NonNullable<ReturnType<typeof mcpAppOf>>;
}

/** The app that shows what a tool did. */
export function McpAppView({ part: { args, result, isError }, app: { resourceUri, serverId } }: McpAppViewProps) {
  const bridge = useMcpAppBridge();
  const { data: html, error } = useQuery({
    queryKey: ['vorn.chat', 'mcp-app', serverId, resourceUri],
    enabled: bridge !== undefined,
    // Another page in its place would lose what the person did in this one.
    staleTime: Infinity,
    retry: false,
    // A query must not resolve to undefined, which TanStack Query treats as a failure.
    queryFn: async () => (await bridge?.loadHtml(resourceUri, serverId)) ?? '',
  });
  if (error) {
    return (
      <Alert variant="destructive" className="my-3">
        <TriangleAlert />
        <AlertTitle>Could not load the MCP app</AlertTitle>
        <AlertDescription>{messageOf(error)}</AlertDescription>
      </Alert>
    );
  }
  // Compared with undefined because an empty page counts as loaded and still gets its frame.
  if (html === undefined || !bridge) {
    return (
      <div role="status" className="my-3 flex items-center gap-2 text-sm text-muted-foreground">
        <Spinner />
        Loading MCP app…
      </div>
    );
  }
  return (
    <div className="my-3">
      <McpAppFrame {...{ html, serverId, bridge }} input={args} output={result} isError={isError === true} />
    </div>
  );
}
