import { definePlugin } from '@vorn/kernel';
import { panesObject, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { SquareTerminal } from 'lucide-react';
import { lazy } from 'react';
import { TERMINAL_PANE_KIND, terminalPlugin } from '../contracts';
import { clearFocusedTerminal, trackTerminalFocus } from './terminalFocus';

const TerminalPane = lazy(async () => ({ default: (await import('./TerminalPane')).TerminalPane }));

export const terminalRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(terminalPlugin.paneKinds.terminal, {
      component: TerminalPane,
      icon: SquareTerminal,
    });
    sdk.onDispose(trackTerminalFocus(sdk));

    sdk.extensions.implement(terminalPlugin.commands.clear, clearFocusedTerminal);
    sdk.extensions.implement(terminalPlugin.commands.new, async () => {
      const workSessionId = sdk.domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
      if (workSessionId) {
        await sdk.domainObjects.get(panesObject)?.methods.open({ workSessionId, kind: TERMINAL_PANE_KIND });
      }
    });
    sdk.extensions.implement(terminalPlugin.commands.open, () =>
      sdk.domainObjects.get(sessionsWindowObject)?.methods.openPane({ kind: TERMINAL_PANE_KIND }),
    );
  },
});
