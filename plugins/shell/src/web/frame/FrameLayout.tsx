import { useContextKey } from '@vorn/kernel/react';
import { mergeClasses, SidebarProvider, useSidebar } from '@vorn/ui';
import { type ReactNode, useEffect, useRef } from 'react';
import { OnboardingHost } from '../onboarding/OnboardingHost';
import { LateOverlays } from '../overlays/LateOverlays';
import { DialogHost, TakeoverLayer } from '../overlays/overlayHosts';
import { ToastHost } from '../overlays/ToastHost';
import { LeftSidebar } from './LeftSidebar';
import { RightSidebarArea } from './right-sidebar/RightSidebarArea';
import { useShellState, useShellUi } from './ShellUi';
import { StatusBar } from './status-bar/StatusBar';
import { TopBar } from './TopBar';

/** Lets the command toggle the sidebar. */
function SidebarToggleRegistration() {
  const ui = useShellUi();
  const { toggleSidebar } = useSidebar();
  useEffect(() => ui.registerSidebarToggle(toggleSidebar), [ui, toggleSidebar]);
  return null;
}

/** A view that draws a canvas of its own needs no card around it. */
const MAIN_CLASSES = [
  'relative min-h-0 min-w-0 flex-1 overflow-y-auto rounded-lg bg-background ring ring-border-subtle',
  'has-[[data-shell-canvas]:not([hidden]_*)]:overflow-visible has-[[data-shell-canvas]:not([hidden]_*)]:rounded-none',
  'has-[[data-shell-canvas]:not([hidden]_*)]:bg-transparent has-[[data-shell-canvas]:not([hidden]_*)]:ring-0',
].join(' ');

/** Everything that stands around the page of the main window, and what lies over it. */
export function FrameLayout({ children }: { children: ReactNode }) {
  const isCovered = useShellState(({ takeover }) => takeover !== undefined);
  const isMac = useContextKey('kernel/mac');
  const main = useRef<HTMLElement>(null);
  return (
    <SidebarProvider
      hoverReveal
      className={mergeClasses(
        'h-dvh text-sm text-foreground [--title-bar-height:36px]',
        // On macOS the window's own buttons stand in the corner.
        isMac ? '[--sidebar-toggle-left:84px]' : '[--sidebar-toggle-left:12px]',
      )}
    >
      <SidebarToggleRegistration />
      <div inert={isCovered} className="contents">
        <LeftSidebar />
        <div data-covered={isCovered || undefined} className="flex min-w-0 flex-1 flex-col">
          <TopBar />
          <div className="flex min-h-0 flex-1 gap-1.5 px-2 pb-2 peer-data-sidebar-docked:pl-0">
            <main ref={main} className={MAIN_CLASSES}>
              {children}
            </main>
            <RightSidebarArea main={main} />
          </div>
          <StatusBar />
        </div>
      </div>
      <LateOverlays />
      <ToastHost />
      <TakeoverLayer />
      <DialogHost />
      <OnboardingHost />
    </SidebarProvider>
  );
}
