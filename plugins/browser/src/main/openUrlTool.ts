/*
 * Defines the tool with which an agent opens a web page in the session that its chat belongs to.
 * The input schema bounds the text, and the shared opening function turns it into an address and
 * finds or creates the pane. What that function throws passes through unchanged, so its message is
 * what the tool call fails with.
 */
import type { PluginSdk } from '@vorn/kernel';
import { defineTool } from '@vorn/plugin-core/contracts';
import { z } from 'zod';
import { openUrlInSession } from '../shared/openUrlInSession';

/** Lets the agent show a web page to the person. Its failures are sentences for the agent. */
export const createOpenUrlTool = (sdk: PluginSdk) =>
  defineTool({
    description:
      "Show the user a web page in a Browser tab of the calling chat's pane layout — for example a local dev server you started, or documentation you are referring to. Only http and https URLs are allowed. A tab already showing the URL is focused instead of opening another. This displays the page to the user; it does not return its content.",
    input: z.object({
      url: z
        .string()
        .min(1)
        .max(32_768)
        .describe('http(s) URL. A bare host such as localhost:3000 or example.com is accepted.'),
    }),
    async run({ url: address }, { workSessionId }) {
      // The session comes from the call's context and not from the input, so the agent can't
      // choose another chat's panes.
      if (!workSessionId) {
        throw new Error(
          'Opening a browser tab requires an originating Vorn chat session; visual focus is never used to pick the chat.',
        );
      }
      // The url returned is the one without sign-in details, not the text that was passed in.
      const { pane, url } = await openUrlInSession(sdk, workSessionId, address);
      return { workSessionId, paneId: pane.id, url };
    },
  });
