/*
 * Registers the terminal with the window: the pane kind, what closing a pane would end, and the
 * commands that clear, add or open one. Other plugins are reached through domain objects looked up
 * at each call. When one is absent, closing is allowed, no loss is described and no pane opens.
 */
import { definePlugin } from '@vorn/kernel';
import { sessionsWindowObject, type WindowPaneInput } from '@vorn/plugin-work-sessions/contracts';
import { lateView, prepareProcess } from '@vorn/ui';
import { SquareTerminal } from 'lucide-react';
import { TERMINAL_PANE_KIND, terminalPlugin, terminalsObject } from '../contracts';
import { clearFocusedTerminal, trackTerminalFocus } from './terminalFocus';

const TerminalPane = lateView(async () => (await import('./TerminalPane')).TerminalPane);

export const terminalRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(terminalPlugin.paneKinds.terminal, {
      component: TerminalPane,
      icon: SquareTerminal,
      prefetch: prepareProcess,
      // `??` replaces only a missing answer, so a `false` from `mayClose` still keeps the pane
      // open.
      canClose: ({ workSessionId, pane }) =>
        sdk.domainObjects.get(terminalsObject)?.methods.mayClose({ workSessionId, terminalId: pane.id }) ?? true,
      async describeLoss({ workSessionId, pane }) {
        const terminals = sdk.domainObjects.get(terminalsObject)?.methods;
        const program = await terminals?.programInFront({ workSessionId, terminalId: pane.id });
        return program ? `${program} is running in a terminal, and will end.` : undefined;
      },
    });
    sdk.onDispose(trackTerminalFocus(sdk));

    sdk.extensions.implement(terminalPlugin.commands.clear, clearFocusedTerminal);
    // Both commands share this call; `open` passes neither option, while `new` asks for another
    // pane in the group.
    const openTerminal = (request: Pick<WindowPaneInput, 'another' | 'placement'>) =>
      sdk.domainObjects.get(sessionsWindowObject)?.methods.openPane({ kind: TERMINAL_PANE_KIND, ...request });
    sdk.extensions.implement(terminalPlugin.commands.new, () => openTerminal({ another: true, placement: 'group' }));
    sdk.extensions.implement(terminalPlugin.commands.open, () => openTerminal({}));
  },
});
