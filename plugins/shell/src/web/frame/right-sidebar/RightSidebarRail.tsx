/*
 * Draws the narrow column of buttons that open, switch and close the right sidebar's panels.
 * Pressing the button of the shown panel closes the sidebar, and any other button selects its
 * panel and opens it.
 */
import { Button } from '@vorn/ui';
import { Tooltipped } from '../../Tooltipped';
import { useShellUi } from '../../ShellUi';
import type { Panel } from './RightSidebar';

function PanelButton({ panel, isShown }: { panel: Panel; isShown: boolean }) {
  const ui = useShellUi();
  const { title } = panel.metadata;
  // A panel may have no icon, or no implementation at all. The button then shows the first letter
  // of its title, such as "N" for "Notes".
  const Icon = panel.implementation?.icon;
  return (
    <Tooltipped text={title} side="left">
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label={title}
        aria-pressed={isShown}
        onClick={() => ui.setRightSidebar(isShown ? { open: false } : { open: true, selected: panel.key })}
        className="text-muted-foreground hover:text-foreground aria-pressed:text-foreground"
      >
        {Icon ? <Icon className="size-4" /> : title.charAt(0)}
      </Button>
    </Tooltipped>
  );
}

interface RightSidebarRailProps {
  panels: readonly Panel[];
  /**
   * Must be an object out of `panels`, as the rail compares by identity, or `undefined` when none
   * is open.
   */
  shown: Panel | undefined;
}

/** A button for each panel. */
export const RightSidebarRail = ({ panels, shown }: RightSidebarRailProps) => (
  <nav aria-label="Right sidebar" className="on-tint ml-(--frame-gap) flex flex-none flex-col gap-1">
    {panels.map((panel) => (
      <PanelButton key={panel.key} panel={panel} isShown={panel === shown} />
    ))}
  </nav>
);
