/*
 * Draws rows of small parts side by side so that their variants, sizes and states can be compared.
 * The component takes no props and holds no state; each set of tabs starts from its own
 * `defaultValue`, and the parts get fixed texts. One list of tab names feeds both the horizontal
 * sets and the vertical ones, but only the vertical ones have panels to switch between. Status
 * colours and icons are set right here, while shared looks come from the imported parts.
 */
import { MessageCircleQuestionMark, Settings, ShieldAlert, Wrench } from 'lucide-react';
import { Avatar, AvatarFallback, AvatarGroup, AvatarGroupCount } from '../../display/Avatar';
import { Badge } from '../../display/Badge';
import { Kbd, KbdGroup } from '../../display/Kbd';
import { Spinner } from '../../display/Spinner';
import { PaneStatusDot, PaneTabsList, PaneTabsTrigger } from '../../layout/PaneTabs';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../layout/Tabs';
import { tooltipClass } from '../../popups/Tooltip';
import { Line, Picture, Section } from '../Sheet';

/**
 * Each name is key, value and visible label at once, so names must stay distinct. Two are also
 * matched as plain strings below: "Overview" is the starting tab and gets the icon in the vertical
 * sets, and "Channels" is disabled in the horizontal `line` set. Renaming one here means changing
 * those places too.
 */
const tabs = ['Overview', 'Packages', 'Channels'];

/**
 * The `as const` lists keep literal types, which lets their entries serve as variant, status and
 * size as well as key. The tooltip is a plain span with `tooltipClass`, so it shows without hover
 * or focus. In the hand-made count badge, height and least width are equal: at a 16px root both
 * are 18px, and 5px padding on each side leaves 8px for the "3", which keeps it round. Vertical
 * panels print the length of the tab's name, 8 for all three.
 */
export const TabsAndBadges = () => (
  <Section title="Tabs, badges, keys">
    <Line>
      {(['default', 'line'] as const).map((variant) => (
        <Tabs key={variant} defaultValue="Overview">
          <TabsList variant={variant} aria-label={`Tabs (${variant})`}>
            {tabs.map((tab) => (
              <TabsTrigger key={tab} value={tab} disabled={variant === 'line' && tab === 'Channels'}>
                {tab}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
      ))}
      <Tabs defaultValue="busy">
        <PaneTabsList aria-label="Tabs of panes">
          {(['busy', 'attention', 'unread'] as const).map((status) => (
            <PaneTabsTrigger key={status} value={status}>
              <PaneStatusDot status={status}>
                <Wrench />
              </PaneStatusDot>
              Pane
            </PaneTabsTrigger>
          ))}
        </PaneTabsList>
      </Tabs>
    </Line>
    <Line>
      <Badge>Default</Badge>
      <Badge variant="soft">Soft</Badge>
      <Badge variant="secondary">Secondary</Badge>
      <Badge variant="outline">Outline</Badge>
      <Badge variant="destructive">Failed</Badge>
      <Badge variant="ghost">
        <Wrench data-icon="inline-start" />
        Ghost
      </Badge>
      <Badge variant="link" render={<a href="#badge">Link</a>} />
      <span className="grid h-4.5 min-w-4.5 place-items-center rounded-full bg-primary-brand-badge px-1.25 text-2xs leading-none font-semibold text-primary-brand-badge-foreground tabular-nums">
        3
      </span>
    </Line>
    <Line>
      <KbdGroup>
        <Kbd>Ctrl</Kbd>
        <Kbd>Shift</Kbd>
        <Kbd>P</Kbd>
      </KbdGroup>
      <Picture>
        <span data-slot="tooltip-content" className={tooltipClass}>
          Toggle carousel <Kbd>Ctrl+Alt+C</Kbd>
        </span>
      </Picture>
      <Avatar size="sm">
        <AvatarFallback>ML</AvatarFallback>
      </Avatar>
    </Line>
    <Line className="gap-5">
      <Line className="gap-1.5">
        <Spinner className="size-3.5 text-info" aria-hidden /> Working
      </Line>
      <Line className="gap-1.5">
        <ShieldAlert className="text-warning" /> Requires approval
      </Line>
      <Line className="gap-1.5">
        <MessageCircleQuestionMark className="text-warning" /> Requires input
      </Line>
      <Line className="gap-1.5">
        <span className="size-1.75 rounded-full bg-primary" /> Unread
      </Line>
    </Line>
    <Line className="items-start gap-5">
      {(['default', 'line'] as const).map((variant) => (
        <Tabs key={variant} orientation="vertical" defaultValue="Overview">
          <TabsList variant={variant} aria-label={`Tabs at the side (${variant})`}>
            {tabs.map((tab) => (
              <TabsTrigger key={tab} value={tab}>
                {tab === 'Overview' && <Settings data-icon="inline-start" />}
                {tab}
              </TabsTrigger>
            ))}
          </TabsList>
          {tabs.map((tab) => (
            <TabsContent key={tab} value={tab} className="p-2 text-muted-foreground">
              {tab.length}
            </TabsContent>
          ))}
        </Tabs>
      ))}
    </Line>
    <Line className="gap-5">
      {(['sm', 'default', 'lg'] as const).map((size) => (
        <AvatarGroup key={size}>
          {['AK', 'BO'].map((initials) => (
            <Avatar key={initials} size={size}>
              <AvatarFallback>{initials}</AvatarFallback>
            </Avatar>
          ))}
          <AvatarGroupCount>+2</AvatarGroupCount>
        </AvatarGroup>
      ))}
    </Line>
  </Section>
);
