/*
 * Draws the menu at the end of the browser toolbar, with page actions and a row of zoom buttons.
 * It keeps no state of its own: the zoom shown comes from the page, and a press sends a command
 * whose effect returns with the next page. What is enabled depends on two separate facts, whether
 * there is an address and whether the view is attached.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@vorn/ui';
import { Ellipsis, Minus, Plus, RotateCcw } from 'lucide-react';
import type { BrowserCommand, BrowserPage } from '../../contracts';
import { ToolbarIconButton } from './ToolbarIconButton';

interface BrowserMenuProps {
  page: BrowserPage | undefined;
  /**
   * True as soon as there is an address to show, which can be before a page object exists. Opening
   * in the default browser needs no more than this.
   */
  hasPage: boolean;
  /**
   * Commands need an attached view to act on, so the items that send one are disabled until then.
   */
  isAttached: boolean;
  run: (command: BrowserCommand) => void;
  onOpenInDefaultBrowser: () => void;
}

/**
 * These bounds only switch the buttons off at either end; the zoom steps are decided by whoever
 * carries out the command.
 */
const SMALLEST_PERCENT = 25;
const LARGEST_PERCENT = 500;

export function BrowserMenu({ page, hasPage, isAttached, run, onOpenInDefaultBrowser }: BrowserMenuProps) {
  // Zoom comes as a factor, and a page not yet known counts as 1. Rounding hides floating-point
  // remainders: 1.1 * 100 gives 110.00000000000001 and is shown as 110%. The buttons compare the
  // rounded value too, so a factor of 1.004 counts as 100 and leaves the reset disabled.
  const percent = Math.round((page?.zoomFactor ?? 1) * 100);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="ghost" size="icon-xs" aria-label="Browser menu" />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      {/* A page below can have any colour. */}
      <DropdownMenuContent align="end" className="w-58 supports-backdrop-filter:bg-popover">
        <DropdownMenuItem disabled={!hasPage} onClick={onOpenInDefaultBrowser}>
          Open in Default Browser
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem disabled={!isAttached || !hasPage} onClick={() => run('hardReload')}>
          Hard Reload
        </DropdownMenuItem>
        <DropdownMenuItem disabled={!isAttached} onClick={() => run('openDevTools')}>
          Open DevTools
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <div role="group" aria-label="Zoom" className="flex min-h-row items-center pr-0.5 pl-2 text-sm">
          <span className={isAttached ? 'flex-1' : 'flex-1 opacity-50'}>Zoom</span>
          <ToolbarIconButton
            label="Zoom out"
            enabled={isAttached && percent > SMALLEST_PERCENT}
            onClick={() => run('zoomOut')}
          >
            <Minus className="size-3" />
          </ToolbarIconButton>
          <span className="w-10 text-center tabular-nums">{percent}%</span>
          <ToolbarIconButton
            label="Zoom in"
            enabled={isAttached && percent < LARGEST_PERCENT}
            onClick={() => run('zoomIn')}
          >
            <Plus className="size-3" />
          </ToolbarIconButton>
          <ToolbarIconButton
            label="Reset zoom"
            enabled={isAttached && percent !== 100}
            onClick={() => run('resetZoom')}
          >
            <RotateCcw className="size-3" />
          </ToolbarIconButton>
        </div>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
