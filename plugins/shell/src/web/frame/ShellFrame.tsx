import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { TooltipProvider } from '@vorn/ui';
import { useState } from 'react';
import type { ShellRouter } from './createShellRouter';
import { type ShellUi, ShellUiContext } from './ShellUi';

interface ShellFrameProps {
  router: ShellRouter;
  ui: ShellUi;
}

/** All of the main window. */
export function ShellFrame({ router, ui }: ShellFrameProps) {
  const [queries] = useState(() => new QueryClient({ defaultOptions: { queries: { staleTime: 30_000, retry: 1 } } }));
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
