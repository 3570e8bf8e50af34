import { ContributionView, useContributions } from '@vorn/kernel/react';
import type { ContributionOf } from '@vorn/kernel';
import { rightSidebarPanelPoint } from '@vorn/plugin-shell/contracts';
import { Button, mergeClasses, ResizableHandle, ScrollArea } from '@vorn/ui';
import { X } from 'lucide-react';
import { type RefObject, useRef, useState } from 'react';
import { useShellState, useShellUi } from '../ShellUi';
import { draggedPanelWidth, initialPanelWidth, storePanelWidth } from './panelWidth';

type Panel = ContributionOf<typeof rightSidebarPanelPoint>;
type MainRef = RefObject<HTMLElement | null>;

function PanelButton({ panel, isShown }: { panel: Panel; isShown: boolean }) {
  const ui = useShellUi();
  const { title } = panel.metadata;
  const Icon = panel.implementation?.icon;
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={title}
      title={title}
      aria-pressed={isShown}
      onClick={() => ui.setRightSidebar(isShown ? { isOpen: false } : { isOpen: true, panel: panel.key })}
      className={mergeClasses('text-muted-foreground', isShown && 'bg-state-selected text-foreground')}
    >
      {Icon ? <Icon className="size-4" /> : title.charAt(0)}
    </Button>
  );
}

function SidebarPanel({ panel, main }: { panel: Panel; main: MainRef }) {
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
      className="relative flex min-w-70 shrink flex-col rounded-lg bg-background ring ring-border-subtle"
      style={{ width }}
    >
      <ResizableHandle
        ariaLabel="Resize right sidebar"
        qaId="right-sidebar-resize"
        onResize={resize}
        className="-left-1"
      />
      <header className="flex h-9 flex-none items-center justify-between pr-1 pl-3">
        <h2 className="truncate font-medium">{title}</h2>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={`Close ${title}`}
          onClick={() => ui.setRightSidebar({ isOpen: false })}
          className="text-muted-foreground"
        >
          <X />
        </Button>
      </header>
      <ScrollArea className="min-h-0 flex-1">
        <ContributionView contribution={panel} select={({ component }) => component} />
      </ScrollArea>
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
      {shown && <SidebarPanel key={shown.key} panel={shown} main={main} />}
      <nav aria-label="Right sidebar" className="on-tint flex flex-none flex-col gap-1">
        {panels.map((panel) => (
          <PanelButton key={panel.key} panel={panel} isShown={panel === shown} />
        ))}
      </nav>
    </>
  );
}
