import { useContributions } from '@vorn/kernel/react';
import { rightSidebarPanelPoint } from '@vorn/plugin-shell/contracts';
import { AnimatePresence, motion, useReducedMotion } from 'motion/react';
import { type ReactNode, useState } from 'react';
import { useRightSidebar } from '../../ShellUi';
import { type MainRef, RightSidebar } from './RightSidebar';
import { RightSidebarRail } from './RightSidebarRail';

/** Folds the panel in and out. Only then it is cut off: at rest its outline and its handle lie outside. */
function RightSidebarSlot({ children }: { children: ReactNode }) {
  const [isMoving, setMoving] = useState(true);
  return (
    <motion.div
      initial={{ width: 0 }}
      animate={{ width: 'auto' }}
      exit={{ width: 0 }}
      transition={{ duration: useReducedMotion() ? 0 : 0.2, ease: [0.32, 0.72, 0, 1] }}
      onAnimationStart={() => setMoving(true)}
      onAnimationComplete={() => setMoving(false)}
      // Where room is short, the panel gives way before the page does.
      className={`flex shrink-1000 ${isMoving ? 'min-w-0 overflow-clip' : 'min-w-[calc(280px+var(--frame-gap))]'}`}
    >
      {children}
    </motion.div>
  );
}

/** The panels at the right of the page, with a rail of their buttons. Without any panel there is nothing. */
export function RightSidebarArea({ main }: { main: MainRef }) {
  const panels = useContributions(rightSidebarPanelPoint);
  const { open, selected } = useRightSidebar();
  if (panels.length === 0) return null;
  const shown = open ? panels.find(({ key }) => key === selected) : undefined;
  return (
    <>
      <AnimatePresence initial={false}>
        {shown && (
          <RightSidebarSlot key="panel">
            <RightSidebar key={shown.key} panel={shown} main={main} />
          </RightSidebarSlot>
        )}
      </AnimatePresence>
      <RightSidebarRail panels={panels} shown={shown} />
    </>
  );
}
