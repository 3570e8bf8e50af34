import type { ContributionOf } from '@vorn/kernel';
import { ContributionView, useContributions } from '@vorn/kernel/react';
import { rightSidebarPanelPoint } from '@vorn/plugin-shell/contracts';
import { Button, ResizableHandle } from '@vorn/ui';
import { X } from 'lucide-react';
import { AnimatePresence, motion, useReducedMotion } from 'motion/react';
import { type ReactNode, type RefObject, useRef, useState } from 'react';
import { Tooltipped } from '../../Tooltipped';
import { useShellState, useShellUi } from '../ShellUi';
import { draggedPanelWidth, initialPanelWidth, storePanelWidth } from './panelWidth';

type Panel = ContributionOf<typeof rightSidebarPanelPoint>;
type MainRef = RefObject<HTMLElement | null>;

function PanelButton({ panel, isShown }: { panel: Panel; isShown: boolean }) {
  const ui = useShellUi();
  const { title } = panel.metadata;
  const Icon = panel.implementation?.icon;
  return (
    <Tooltipped text={title} side="left">
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label={title}
        aria-pressed={isShown}
        onClick={() => ui.setRightSidebar(isShown ? { isOpen: false } : { isOpen: true, panel: panel.key })}
        className="text-muted-foreground hover:text-foreground aria-pressed:text-foreground"
      >
        {Icon ? <Icon className="size-4" /> : title.charAt(0)}
      </Button>
    </Tooltipped>
  );
}

/** Folds the panel in and out. Only then it is cut off: at rest its outline and its handle lie outside. */
function SidebarSlot({ children }: { children: ReactNode }) {
  const [isMoving, setMoving] = useState(true);
  return (
    <motion.div
      initial={{ width: 0 }}
      animate={{ width: 'auto' }}
      exit={{ width: 0 }}
      transition={{ duration: useReducedMotion() ? 0 : 0.2, ease: [0.32, 0.72, 0, 1] }}
      onAnimationStart={() => setMoving(true)}
      onAnimationComplete={() => setMoving(false)}
      className={isMoving ? 'flex flex-none overflow-clip' : 'flex min-w-[calc(280px+var(--frame-gap))]'}
    >
      {children}
    </motion.div>
  );
}

function RightSidebar({ panel, main }: { panel: Panel; main: MainRef }) {
  const ui = useShellUi();
  const { title } = panel.metadata;
  const element = useRef<HTMLElement>(null);
  const [width, setWidth] = useState(() => initialPanelWidth(panel));
  const resize = (offset: number) => {
    const available = (element.current?.offsetWidth ?? 0) + (main.current?.offsetWidth ?? 0);
    const next = draggedPanelWidth(width, offset, available);
    storePanelWidth(panel.key, next);
    setWidth(next);
  };
  return (
    <aside
      ref={element}
      aria-label={title}
      style={{ width }}
      className="relative ml-(--frame-gap) flex min-w-70 shrink flex-col rounded-lg bg-card ring ring-hairline dark:bg-background"
    >
      <ResizableHandle
        ariaLabel="Resize right sidebar"
        qaId="right-sidebar-resize"
        onResize={resize}
        className="right-auto -left-2"
      />
      <header className="flex h-9 flex-none items-center justify-between pr-1 pl-3">
        <h2 className="truncate font-medium">{title}</h2>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={`Close ${title}`}
          onClick={() => ui.setRightSidebar({ isOpen: false })}
          className="text-muted-foreground hover:text-foreground"
        >
          <X />
        </Button>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto">
        <ContributionView contribution={panel} select={({ component }) => component} />
      </div>
    </aside>
  );
}

/** The panels at the right of the page, with a rail of their buttons. Without any panel there is nothing. */
export function RightSidebarArea({ main }: { main: MainRef }) {
  const panels = useContributions(rightSidebarPanelPoint);
  const { isOpen, panel: selected } = useShellState(({ rightSidebar }) => rightSidebar);
  if (panels.length === 0) return null;
  const shown = isOpen ? panels.find(({ key }) => key === selected) : undefined;
  return (
    <>
      <AnimatePresence initial={false}>
        {shown && (
          <SidebarSlot key="panel">
            <RightSidebar key={shown.key} panel={shown} main={main} />
          </SidebarSlot>
        )}
      </AnimatePresence>
      <nav aria-label="Right sidebar" className="on-tint ml-(--frame-gap) flex flex-none flex-col gap-1">
        {panels.map((panel) => (
          <PanelButton key={panel.key} panel={panel} isShown={panel === shown} />
        ))}
      </nav>
    </>
  );
}
