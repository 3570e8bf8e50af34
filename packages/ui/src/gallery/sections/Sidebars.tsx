/*
 * Shows one sidebar in several arrangements, each in its own frame with its own provider. The
 * kinds table drives it: every entry gives a caption and the props that set how the sidebar
 * collapses and looks. The provider wraps both the panel and the inset, so that the trigger in the
 * inset can reach the sidebar beside it.
 */
import { GitBranch, Inbox, Settings } from 'lucide-react';
import { Sidebar } from '../../sidebar/Sidebar';
import type { SidebarProps } from '../../sidebar/Sidebar';
import { SidebarMenu, SidebarMenuBadge, SidebarMenuButton, SidebarMenuItem } from '../../sidebar/SidebarMenu';
import {
  SidebarContent,
  SidebarFooter,
  SidebarGroupLabel,
  SidebarHeader,
  SidebarInset,
  SidebarSearch,
} from '../../sidebar/SidebarParts';
import { SidebarProvider } from '../../sidebar/SidebarProvider';
import { SidebarTrigger } from '../../sidebar/SidebarTrigger';
import { Frame, Section } from '../Sheet';

/**
 * The same content for each kind, with the differences coming in through props. Buttons carry a
 * tooltip that repeats their label, for when just the icon is left. The long label is there to
 * show how a text that does not fit is handled.
 */
const Panel = (props: SidebarProps) => (
  <Sidebar {...props}>
    <SidebarHeader>
      <SidebarSearch aria-label="Search sessions" placeholder="Search" />
    </SidebarHeader>
    <SidebarContent className="px-2">
      <SidebarGroupLabel>Sessions</SidebarGroupLabel>
      <SidebarMenu>
        <SidebarMenuItem>
          <SidebarMenuButton isActive tooltip="Inbox">
            <Inbox />
            <span>Inbox</span>
          </SidebarMenuButton>
          <SidebarMenuBadge>3</SidebarMenuBadge>
        </SidebarMenuItem>
        <SidebarMenuItem>
          <SidebarMenuButton tooltip="Worktrees" data-sidebar-select="">
            <GitBranch />
            <span>Worktrees with a name that is too long</span>
          </SidebarMenuButton>
        </SidebarMenuItem>
      </SidebarMenu>
    </SidebarContent>
    <SidebarFooter>
      <SidebarMenuButton variant="outline" size="sm" tooltip="Settings">
        <Settings />
        <span>Settings</span>
      </SidebarMenuButton>
    </SidebarFooter>
  </Sidebar>
);

/**
 * The as const keeps the strings as literal types, so that an entry can be spread into
 * SidebarProps. Names serve as React keys and must differ.
 */
const kinds = [
  { name: 'Goes away, shows for a while under the pointer', collapsible: 'offcanvas', variant: 'sidebar' },
  { name: 'Leaves its icons', collapsible: 'icon', variant: 'floating' },
  { name: 'Beside a card', collapsible: 'icon', variant: 'inset' },
] as const;

/**
 * The name is split off first so that it does not reach the Sidebar as a prop. The storage name is
 * built from the variant, for example vorn.gallery-floating, so two entries with the same variant
 * would share one. Revealing on hover is switched on for the offcanvas kind alone, as the icon
 * kinds leave something visible to press.
 */
export const Sidebars = () => (
  <Section title="Sidebars">
    {kinds.map(({ name, ...kind }) => (
      <Frame key={name} className="h-72 bg-sidebar">
        <SidebarProvider hoverReveal={kind.collapsible === 'offcanvas'} storageName={`vorn.gallery-${kind.variant}`}>
          <Panel {...kind} />
          <SidebarInset role="group" aria-label={name} className="p-2">
            <SidebarTrigger />
            <p className="p-2 text-muted-foreground">{name}</p>
          </SidebarInset>
        </SidebarProvider>
      </Frame>
    ))}
  </Section>
);
