import { useContributions } from '@vorn/kernel/react';
import { type SignInPrompt, toolPermissionName, toolPoint } from '@vorn/plugin-core/contracts';
import type { ReactNode } from 'react';
import type { ToolCallPart } from '../activity/messageParts';
import { signInMarkerOf } from './signInMarker';
import { ZudovuzToolSignInCard } from './ZudovuzToolSignInCard';

const defaultSignInPrompt: SignInPrompt = {
  title: 'Sign in to let the agent use this tool?',
  body: 'This Zudovuz tool needs you to be signed in to a Vorn account. Do you want to sign in?',
  toolsLabel: "Zudovuz's tools that need sign-in",
};

interface ToolSignInPrompt {
  prompt: SignInPrompt;
  /** The plugin that the tool belongs to. Who declines does so for all of its tools. */
  pluginId: string;
}

/** What to ask before a tool can be used; undefined for a tool that needs no account. */
function useToolSignInPrompt(toolName: string): ToolSignInPrompt | undefined {
  const tools = useContributions(toolPoint);
  const tool = tools.find(({ key, metadata }) => metadata.requiresSignIn && toolPermissionName(key) === toolName);
  return tool && { prompt: tool.metadata.signInPrompt ?? defaultSignInPrompt, pluginId: tool.pluginId };
}

/** Shows the question whether to sign in in place of a call that needed it. */
export function ZudovuzToolSignInGate({ part, children }: { part: ToolCallPart; children: ReactNode }) {
  const marker = signInMarkerOf(part);
  const signIn = useToolSignInPrompt(part.toolName);
  if (!marker || !signIn) return children;
  return <ZudovuzToolSignInCard toolCallId={part.toolCallId} refusedAsDeclined={marker === 'declined'} {...signIn} />;
}
