import { SidebarProvider, useSidebar } from '@vorn/ui';
import { motion } from 'motion/react';
import { type ReactNode, useEffect, useRef } from 'react';
import { OnboardingHost } from '../onboarding/OnboardingHost';
import { LateOverlays } from '../overlays/LateOverlays';
import { DialogHost, TakeoverLayer } from '../overlays/overlayHosts';
import { ToastHost } from '../overlays/ToastHost';
import { SPACE, useSidebarSpace } from './frameSpace';
import { LeftSidebar } from './LeftSidebar';
import { RightSidebarArea } from './right-sidebar/RightSidebarArea';
import { useShellUi, useTakeover } from '../ShellUi';
import { useFirstFrame } from './useFirstFrame';
import { StatusBar } from './status-bar/StatusBar';
import { TopBar } from './TopBar';

/** Lets the command toggle the sidebar. */
function SidebarToggleRegistration() {
  const ui = useShellUi();
  const { toggleSidebar } = useSidebar();
  useEffect(() => ui.registerSidebarToggle(toggleSidebar), [ui, toggleSidebar]);
  return null;
}

/**
 * A view that draws a canvas of its own needs no card around it. The browser looks no deeper for it: else it would search
 * the whole page with each letter and each word of an agent.
 */
const MAIN_CLASSES = [
  'relative min-h-0 min-w-0 grow overflow-y-auto rounded-lg bg-card ring ring-hairline dark:bg-background',
  // What the page keeps beside a panel, as long as the panel can still get narrower: 20 rem for each column.
  "basis-80 has-[>[data-shell-canvas='2']]:basis-160 has-[>[data-shell-canvas='3']]:basis-240",
  'has-[>[data-shell-canvas]]:overflow-visible has-[>[data-shell-canvas]]:rounded-none',
  'has-[>[data-shell-canvas]]:bg-transparent has-[>[data-shell-canvas]]:ring-0',
].join(' ');

/** The page between the bars, with the panels at its right. */
function PageArea({ children }: { children: ReactNode }) {
  const main = useRef<HTMLElement>(null);
  const paddingLeft = useSidebarSpace(SPACE.edge, 0);
  return (
    <motion.div
      style={{ paddingLeft }}
      className="flex min-h-0 flex-1 pr-2 pb-2 [--frame-gap:8px] has-[>main>[data-shell-canvas]]:[--frame-gap:6px]"
    >
      <main ref={main} className={MAIN_CLASSES}>
        {children}
      </main>
      <RightSidebarArea main={main} />
    </motion.div>
  );
}

/** Everything that stands around the page of the main window, and what lies over it. */
export function FrameLayout({ children }: { children: ReactNode }) {
  const isCovered = useTakeover() !== undefined;
  const frame = useRef<HTMLDivElement>(null);
  useFirstFrame(frame);
  return (
    <SidebarProvider ref={frame} hoverReveal className="h-dvh text-sm text-foreground">
      <SidebarToggleRegistration />
      <div inert={isCovered} className="contents">
        <LeftSidebar />
        <div data-slot="main-column" data-covered={isCovered || undefined} className="flex min-w-0 flex-1 flex-col">
          <TopBar />
          <PageArea>{children}</PageArea>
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
