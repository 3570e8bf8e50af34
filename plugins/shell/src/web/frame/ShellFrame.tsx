/*
 * Wraps the router in what the pages share: the shell's ui object, a query client and tooltips.
 * The router and the ui come from outside, while the query client belongs to this component.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { useKernel } from '@vorn/kernel/react';
import { TooltipProvider } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { registerShortcutSettings } from '../settings/shortcuts/shortcutSettings';
import type { ShellRouter } from './createShellRouter';
import { type ShellUi, ShellUiContext } from '../ShellUi';

interface ShellFrameProps {
  router: ShellRouter;
  ui: ShellUi;
}

/** The search of the settings finds shortcuts too, once the window has nothing else to do. */
function useSearchableShortcuts(): void {
  const kernel = useKernel();
  useEffect(() => {
    // Does nothing until the idle callback has run and replaced it. The cleanup therefore works in
    // both cases, before and after the registration.
    let stop = () => {};
    const idle = requestIdleCallback(() => (stop = registerShortcutSettings(kernel)));
    return () => {
      cancelIdleCallback(idle);
      stop();
    };
  }, [kernel]);
}

/** All of the main window. */
export function ShellFrame({ router, ui }: ShellFrameProps) {
  // The initializer runs once per mount, so a new render keeps the client and its cached results.
  const [queries] = useState(() => new QueryClient({ defaultOptions: { queries: { staleTime: 30_000, retry: 1 } } }));
  useSearchableShortcuts();
  return (
    <ShellUiContext value={ui}>
      <QueryClientProvider client={queries}>
        <TooltipProvider>
          <RouterProvider router={router} />
        </TooltipProvider>
      </QueryClientProvider>
    </ShellUiContext>
  );
}
