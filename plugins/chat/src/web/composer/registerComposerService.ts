/*
 * Makes a ComposerService and ties it to the kernel. Calls to the domain object's methods go
 * straight on to the service, which is then given the provider as well. The channel to other
 * windows and the focus tracking end when the SDK is disposed. The caller gets the same service
 * that the object and the commands use.
 */
import type { PluginSdk } from '@vorn/kernel';
import { composerObject, chatPlugin } from '@vorn/plugin-chat/contracts';
import { ComposerService } from './ComposerService';
import { createFileStore } from './createFileStore';
import { formatMentionToken } from './mentions/mentionTokens';
import { trackComposerFocus } from './trackComposerFocus';

export function registerComposerService(sdk: PluginSdk): ComposerService {
  const otherWindows = new BroadcastChannel('vorn.chat/draft-files');
  sdk.onDispose(() => otherWindows.close());
  const composers = new ComposerService(sdk, { store: createFileStore(), otherWindows });
  const provider = sdk.domainObjects.provide(composerObject, () => ({
    initialState: { focusedWorkSessionId: null },
    methods: {
      focus: (target) => composers.focusSession(target),
      insert: (input) => composers.insert(input),
      // Only session and text reach `insert`: the source and the remaining fields go into the
      // mention token.
      insertMention: ({ workSessionId, source, ...mention }) =>
        composers.insert({ workSessionId, text: formatMentionToken(source, mention) }),
      startChat: (input) => composers.startChat(input),
    },
  }));
  composers.provideThrough(provider);
  sdk.onDispose(trackComposerFocus(sdk, composers));
  sdk.extensions.implement(chatPlugin.commands['focus-composer'], () => composers.focusSession());
  // The composer hears these keys itself. As commands they can be given other keys.
  for (const id of ['send-message', 'new-line', 'cycle-agent'] as const) {
    sdk.extensions.implement(chatPlugin.commands[id], () => {});
  }
  return composers;
}
