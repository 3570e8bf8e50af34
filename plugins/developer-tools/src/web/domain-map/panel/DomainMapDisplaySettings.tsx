/*
 * Draws the display switches of the map from one table of sections, groups and rows. The component
 * holds no state: it reads the values from the preferences passed in, and each switch writes its
 * change to the shared displayPreferences store, so a switch moves once its parent renders with
 * the new preferences. A section can have a master switch, which disables the rows below it
 * without changing their stored values.
 */
import { mergeClasses, Switch } from '@vorn/ui';
import { Activity, Blocks, type LucideIcon, Video } from 'lucide-react';
import { type DisplayPreferences, displayPreferences, type DisplaySwitch } from './displayPreferences';

/**
 * One switch with its texts. The row states which preference it flips and what it depends on;
 * whether it can be used is worked out at render time.
 */
interface DisplayRow {
  /**
   * Serves as the React key within the group and as the end of the row's data-qa-id, so 'uses'
   * becomes 'domain-map-uses'. It need not match the preference: 'animate' flips live.
   */
  id: string;
  preference: DisplaySwitch;
  label: string;
  hint: string;
  /**
   * Ties the row to showRuntime in addition to its own section's master. It is either true or left
   * out, so rows without the dependency need no entry.
   */
  needsRuntime?: true;
}

interface DisplaySection {
  id: string;
  title: string;
  description: string;
  icon: LucideIcon;
  /**
   * The preference behind the switch in the section's header. A section without one, such as the
   * camera, gets no header switch, and its rows stay usable.
   */
  master?: DisplaySwitch;
  /**
   * Each group needs at least one row, because the id of the first row is the React key of the
   * group. A group without a label is drawn without a heading.
   */
  groups: readonly { label?: string; rows: readonly DisplayRow[] }[];
}

/**
 * The order here is the order on screen. A new row needs an entry here and a preference of type
 * DisplaySwitch; the rendering below handles it without further code.
 */
const SECTIONS: readonly DisplaySection[] = [
  {
    id: 'runtime',
    title: 'Runtime',
    description: 'Domain objects and live traffic between them.',
    icon: Activity,
    master: 'showRuntime',
    groups: [
      {
        label: 'Lines',
        rows: [
          {
            id: 'uses',
            preference: 'showUses',
            label: 'Subscriptions',
            hint: 'Live listeners between domain objects, views, and plugins',
          },
          {
            id: 'copies',
            preference: 'showCopies',
            label: 'Copied',
            hint: 'Main-process domain objects mirrored into this window',
          },
          {
            id: 'only-active',
            preference: 'onlyActive',
            label: 'Only active',
            hint: 'Hide resting subscription lines until traffic flows',
          },
        ],
      },
      {
        label: 'Traffic',
        rows: [
          { id: 'animate', preference: 'live', label: 'Live', hint: 'Stream animated pulses and record activity' },
          {
            id: 'state',
            preference: 'showState',
            label: 'State changes',
            hint: 'Include state updates alongside named events',
          },
        ],
      },
    ],
  },
  {
    id: 'plugins',
    title: 'Plugins',
    description: 'How plugins wire the application at startup.',
    icon: Blocks,
    master: 'showAssembly',
    groups: [
      {
        rows: [
          {
            id: 'plugins',
            preference: 'showPlugins',
            label: 'Platforms',
            hint: 'Delivery platforms in each process',
          },
          {
            id: 'points',
            preference: 'showPoints',
            label: 'Extension points',
            hint: 'Slots plugins expose for others to extend',
          },
          {
            id: 'contributions',
            preference: 'showFeeds',
            label: 'Contributions',
            hint: 'Lines from plugins to the extension points they contribute to',
          },
          {
            id: 'unprovided',
            preference: 'includeUnprovided',
            label: 'Not provided',
            hint: 'Declared domain objects currently inactive',
            needsRuntime: true,
          },
        ],
      },
    ],
  },
  {
    id: 'camera',
    title: 'Camera',
    description: '3D viewport motion.',
    icon: Video,
    groups: [
      {
        rows: [{ id: 'rotate', preference: 'rotate', label: 'Auto-rotate', hint: 'Gently orbit around the scene' }],
      },
    ],
  },
];

/**
 * Returns the handler for one preference, for header and row switches alike. It passes a partial
 * update: change('live')(false) sets { live: false } and names no other preference.
 */
const change = (preference: DisplaySwitch) => (isOn: boolean) => displayPreferences.set({ [preference]: isOn });

/** What the map shows, switch by switch. */
export const DomainMapDisplaySettings = ({ preferences }: { preferences: Readonly<DisplayPreferences> }) => (
  <div data-qa-id="domain-map-display" className="grid min-h-0 flex-1 content-start gap-3 overflow-y-auto p-3">
    {SECTIONS.map(({ id, title, description, icon: Icon, master, groups }) => (
      <section key={id} aria-label={title} data-qa-id={`domain-map-section-${id}`} className="rounded-lg border">
        <header className="flex items-start gap-2 px-3 py-2.5">
          <Icon className="mt-0.75 text-muted-foreground" />
          <div className="min-w-0 flex-1">
            <h3 className="font-medium">{title}</h3>
            <p className="text-xs text-pretty text-muted-foreground">{description}</p>
          </div>
          {master && (
            <Switch
              size="sm"
              className="mt-0.75"
              aria-label={title}
              data-qa-id={`domain-map-section-${id}-toggle`}
              checked={preferences[master]}
              onCheckedChange={change(master)}
            />
          )}
        </header>
        {groups.map(({ label, rows }) => (
          <div key={rows[0]!.id} className="border-t border-border-subtle">
            {label && <h4 className="px-3 pt-2.5 text-xs font-medium text-muted-foreground">{label}</h4>}
            {rows.map((row) => {
              // The 'unprovided' row stands under Plugins but concerns domain objects, so with
              // showAssembly on and showRuntime off it is disabled while its neighbours stay
              // usable. The result can be undefined, as for the camera row, which has neither a
              // master nor needsRuntime; the switch below therefore falls back to false.
              const isOff = (master && !preferences[master]) || (row.needsRuntime && !preferences.showRuntime);
              return (
                <label
                  key={row.id}
                  className={mergeClasses(
                    'flex items-center gap-3 px-3 py-2.5 border-border-subtle not-first-of-type:border-t',
                    isOff && 'cursor-not-allowed opacity-50',
                  )}
                >
                  <span className="grid min-w-0 flex-1">
                    {row.label}
                    <span className="text-xs text-pretty text-muted-foreground">{row.hint}</span>
                  </span>
                  <Switch
                    size="sm"
                    data-qa-id={`domain-map-${row.id}`}
                    disabled={isOff ?? false}
                    checked={preferences[row.preference]}
                    onCheckedChange={change(row.preference)}
                  />
                </label>
              );
            })}
          </div>
        ))}
      </section>
    ))}
  </div>
);
