/*
 * Draws the diagnostics page of the settings: the kernel, its problems, the bar for plugin changes
 * and a set of tabs, or an inspector in their place. The page component merges the issues of both
 * processes and hands them down with the set of plugins that are turned off. Which of the two
 * views shows depends on the trail alone: an empty one means the lists, a longer one the
 * inspector. Entries below open the inspector through the `go` function in the trail context. The
 * lists are hidden meanwhile, not removed, and the page puts scroll position and focus back when
 * they return.
 */
import { kernelAppObject, kernelOsObject, kernelPluginsObject, type PluginIssue } from '@vorn/kernel';
import { useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { Button, PaneTabsList, PaneTabsTrigger, SettingsSectionHeading, Tabs, TabsContent } from '@vorn/ui';
import {
  Blocks,
  Box,
  CircleUserRound,
  CircleX,
  Flag,
  KeyRound,
  type LucideIcon,
  PlugZap,
  ServerCog,
  Shapes,
} from 'lucide-react';
import {
  Activity,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
  useState,
} from 'react';
import { describeKernel } from './describe/owners';
import { DiagnosticsInspector } from './inspector/DiagnosticsInspector';
import type { OwnerContext } from './inspector/PluginPage';
import { DetailList } from './kit/DetailList';
import { DiagnosticsSection } from './kit/DiagnosticsSection';
import { Code, ExpandableRow, StatusBadge, SwitchPlaceholder } from './kit/rows';
import { type Trail, TrailContext, TrailScope } from './kit/trail';
import { useAction } from './kit/useAction';
import { useKernelChanges } from './kit/useKernelChanges';
import { PluginChangesBar } from './plugin-switches/PluginChangesBar';
import { PluginsTab } from './plugin-switches/PluginsTab';
import { ContextKeysTab, DomainObjectsTab, ExtensionPointsTab, FlagsTab, ObjectTypesTab } from './tabs/EntityTabs';
import { IdentityTab } from './tabs/IdentityTab';
import { ServicesTab } from './tabs/ServicesTab';

/** What the main process and this window found, each problem once. */
function useIssues(ofMain: readonly PluginIssue[] | undefined): readonly PluginIssue[] {
  const kernel = useKernel();
  // `kernel.issues()` is read while rendering, so React has to be told when it changes. The
  // counter's value is not used.
  const [, redraw] = useReducer((version: number) => version + 1, 0);
  useEffect(() => {
    const end = kernel.onIssuesChange(redraw);
    return () => void end();
  }, [kernel]);
  // A map keeps the order in which its keys were first added: the main process's issues come
  // first, and its copy wins over an equal one from this window.
  const issues = new Map<string, PluginIssue>();
  for (const issue of [...(ofMain ?? []), ...kernel.issues()]) {
    // As JSON the three parts can't run into each other, whatever characters the message holds. A
    // missing plugin id counts as an empty one.
    const key = JSON.stringify([issue.severity, issue.pluginId ?? '', issue.message]);
    if (!issues.has(key)) issues.set(key, issue);
  }
  return [...issues.values()];
}

const PLATFORMS = { mac: 'macOS', windows: 'Windows', linux: 'Linux' };

/**
 * Until the app state has arrived, the list starts with what `describeKernel` gives. The safe mode
 * line appears only while that mode is on.
 */
function KernelDetails({ issues }: Pick<OwnerContext, 'issues'>) {
  const kernel = useKernelChanges();
  const app = useDomainState(kernelAppObject, (state) => state);
  return (
    <DetailList
      qaId="diagnostics-kernel-details"
      items={[
        ...(app ? [{ label: 'Platform', values: [{ text: PLATFORMS[app.platform] }] }] : []),
        ...(app?.safeMode ? [{ label: 'Safe mode', values: [{ text: 'Plugins are turned off' }] }] : []),
        ...describeKernel(kernel, issues),
      ]}
    />
  );
}

/**
 * Shows nothing until the app state is there, since version and status come from it. Safe mode
 * takes the place of the phase in the badge.
 */
function KernelSection({ issues }: Pick<OwnerContext, 'issues'>) {
  const app = useDomainState(kernelAppObject, (state) => state);
  if (!app) return null;
  return (
    <DiagnosticsSection title="Kernel">
      <ExpandableRow
        name="kernel"
        qaId="diagnostics-kernel"
        template="narrow"
        columns={['Kernel', <Code key="id">kernel</Code>, app.version]}
        status={<StatusBadge status={app.safeMode ? 'safe mode' : app.phase} />}
        leading={<SwitchPlaceholder />}
        details={() => (
          <TrailScope trail={[{ kind: 'owner', id: 'kernel' }]}>
            <KernelDetails issues={issues} />
          </TrailScope>
        )}
      />
    </DiagnosticsSection>
  );
}

/**
 * An issue without a plugin id is shown as the kernel's.
 */
const ProblemsSection = ({ errors }: { errors: readonly PluginIssue[] }) => (
  <DiagnosticsSection title="Problems">
    {errors.map(({ pluginId = 'kernel', message }) => (
      <div key={`${pluginId} ${message}`} className="flex gap-2.5 px-4 py-2.5">
        <CircleX className="mt-0.75 size-3.5 flex-none text-destructive" />
        <div className="min-w-0">
          <p className="leading-5">
            <Code>{pluginId}</Code>
          </p>
          <p data-qa-id="diagnostics-problem" className="wrap-anywhere text-muted-foreground">
            {message}
          </p>
        </div>
      </div>
    ))}
  </DiagnosticsSection>
);

interface Tab {
  value: string;
  label: string;
  icon: LucideIcon;
  /**
   * A function and not a finished element, so that a tab's content is first created when the tab
   * is visited.
   */
  view: (context: OwnerContext) => ReactNode;
}

/**
 * The `value` is also the tab's key in the visited set and part of its `data-qa-id`. `plugins` has
 * to stay among them, as the tabs start there.
 */
const TABS: readonly Tab[] = [
  { value: 'plugins', label: 'Plugins', icon: Blocks, view: (context) => <PluginsTab {...context} /> },
  { value: 'points', label: 'Extension points', icon: PlugZap, view: () => <ExtensionPointsTab /> },
  { value: 'domains', label: 'Domain objects', icon: Box, view: () => <DomainObjectsTab /> },
  { value: 'object-types', label: 'Object types', icon: Shapes, view: () => <ObjectTypesTab /> },
  { value: 'context-keys', label: 'Context keys', icon: KeyRound, view: () => <ContextKeysTab /> },
  { value: 'flags', label: 'Flags', icon: Flag, view: () => <FlagsTab /> },
  { value: 'services', label: 'Services', icon: ServerCog, view: () => <ServicesTab /> },
  { value: 'identity', label: 'Identity', icon: CircleUserRound, view: () => <IdentityTab /> },
];

function DiagnosticsTabs(context: OwnerContext) {
  const [current, setCurrent] = useState('plugins');
  // Only grows. A tab that is not in it has an empty panel, so opening the page doesn't build all
  // the tabs at once.
  const [visited, setVisited] = useState<ReadonlySet<string>>(new Set(['plugins']));
  const choose = (value: string) => {
    setCurrent(value);
    // A new set each time: React compares by identity and would not notice a change inside the old
    // one.
    setVisited((before) => new Set(before).add(value));
  };
  return (
    <Tabs
      value={current}
      onValueChange={(value) => choose(String(value))}
      data-qa-id="diagnostics-tabs"
      className="gap-3"
    >
      <PaneTabsList aria-label="Diagnostics" className="grid h-auto grid-cols-[repeat(auto-fit,minmax(11.4em,1fr))]">
        {TABS.map(({ value, label, icon: Icon }) => (
          <PaneTabsTrigger key={value} value={value} data-qa-id={`diagnostics-tab-${value}`}>
            <Icon />
            <span className="truncate">{label}</span>
          </PaneTabsTrigger>
        ))}
      </PaneTabsList>
      {TABS.map(({ value, view }) => (
        <TabsContent key={value} value={value} keepMounted>
          {/* A tab that was left keeps its filter and its open rows, and follows nothing. */}
          {visited.has(value) && <Activity mode={value === current ? 'visible' : 'hidden'}>{view(context)}</Activity>}
        </TabsContent>
      ))}
    </Tabs>
  );
}

/**
 * Climbs from parent to parent until one has `overflow-y` set to `auto` or `scroll`. The element
 * itself is not considered, and the result is null when the top is reached without a match.
 */
function scrollParentOf(element: Element | null): Element | null {
  const parent = element?.parentElement ?? null;
  return !parent || /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollParentOf(parent);
}

/** Shows the live state of the kernel, and what turns plugins on and off. */
export function DiagnosticsPage() {
  const os = useDomainObject(kernelOsObject);
  const plugins = useDomainState(kernelPluginsObject, (state) => state);
  const run = useAction();
  // Gives an empty set while the plugin state is missing, and the same set again until the list of
  // disabled plugins changes.
  const turnedOff = useMemo(() => new Set(plugins?.disabled), [plugins?.disabled]);
  const issues = useIssues(plugins?.issues);
  // Only errors get the Problems section; the inspector and the tabs receive issues of every
  // severity.
  const errors = issues.filter(({ severity }) => severity === 'error');

  const page = useRef<HTMLDivElement>(null);
  const [trail, setTrail] = useState<Trail>([]);
  /** Where the person was in the lists when the inspector took their place. */
  const place = useRef<{ top: number; focused: Element | null }>(undefined);
  const isInspecting = trail.length > 0;
  const go = useCallback(
    (next: Trail) => {
      // Only the step from the lists into the inspector is recorded. Someone who leaves at 640
      // pixels and goes two entries deep still has 640 stored, because the second step finds
      // `isInspecting` true.
      if (!isInspecting) {
        // Has to be read before the trail changes: afterwards the lists are hidden, and their
        // scroll position and focus are gone.
        place.current = { top: scrollParentOf(page.current)?.scrollTop ?? 0, focused: document.activeElement };
      }
      setTrail(next);
    },
    [isInspecting],
  );
  // A layout effect runs when the lists are back in the document but before the browser paints, so
  // nobody sees them jump. On the first render nothing is stored yet, and it returns.
  useLayoutEffect(() => {
    if (isInspecting || !place.current) return;
    const { top, focused } = place.current;
    scrollParentOf(page.current)?.scrollTo({ top });
    // Without `preventScroll` the browser could scroll to the focused element and undo the line
    // above.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }, [isInspecting]);

  // The context value is memoized, so its readers don't render again each time an issue redraws
  // the page. `Activity` keeps the state of the hidden lists, such as the chosen tab, but ends
  // their effects until they show again.
  return (
    <TrailContext value={useMemo(() => ({ trail: [], go }), [go])}>
      <div ref={page} data-qa-id="diagnostics-settings" className="flex min-w-0 flex-col gap-6 text-sm">
        <SettingsSectionHeading
          actions={
            os && (
              <Button
                variant="outline"
                size="sm"
                data-qa-id="diagnostics-open-logs"
                onClick={() => run('Could not open the logs', os.methods.showLogs())}
              >
                Open logs
              </Button>
            )
          }
        />
        {isInspecting && <DiagnosticsInspector {...{ trail, issues, turnedOff }} />}
        <Activity mode={isInspecting ? 'hidden' : 'visible'}>
          <KernelSection issues={issues} />
          {errors.length > 0 && <ProblemsSection errors={errors} />}
          {plugins && <PluginChangesBar plugins={plugins.plugins} turnedOff={turnedOff} />}
          <DiagnosticsTabs {...{ issues, turnedOff }} />
        </Activity>
      </div>
    </TrailContext>
  );
}
