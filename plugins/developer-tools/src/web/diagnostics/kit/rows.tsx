import { Badge, Collapsible, CollapsibleContent, mergeClasses, SettingsRow, Switch } from '@vorn/ui';
import { ChevronDown, ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';

type BadgeVariant = 'soft' | 'destructive' | 'secondary';

const STATUS_VARIANTS: Readonly<Record<string, BadgeVariant>> = {
  ...Object.fromEntries(
    ['active', 'ready', 'completed', 'winner', 'provided', 'resolved', 'on'].map((status) => [status, 'soft']),
  ),
  ...Object.fromEntries(['failed', 'unresolved', 'unimplemented'].map((status) => [status, 'destructive'])),
};

export const StatusBadge = ({ status }: { status: string }) => (
  <Badge variant={STATUS_VARIANTS[status] ?? 'secondary'} data-qa-id="diagnostics-status" className="font-normal">
    {status}
  </Badge>
);

/**
 * `narrow` rows begin with a name and have a version or the like at the right, `wide` ones begin with an id. Every row of
 * a list has the same columns, so that their contents stand on common axes.
 */
const TEMPLATES = {
  // In a narrow window the name needs the room of the second column, then of the third. The details repeat them.
  narrow: [
    'grid-cols-[minmax(0,min(16rem,45%))_minmax(0,1fr)_minmax(0,64px)]',
    'max-md:grid-cols-[minmax(0,1fr)_minmax(0,64px)] max-md:*:nth-2:hidden',
    'max-[30rem]:grid-cols-1 max-[30rem]:*:nth-3:hidden',
  ].join(' '),
  wide: 'grid-cols-[minmax(0,min(22rem,55%))_minmax(0,1fr)_minmax(0,64px)]',
  // The first and the third column are ids. The second is the beginning of the first, and can do with less.
  'two-ids': 'grid-cols-[minmax(0,11fr)_minmax(0,5fr)_minmax(0,10fr)]',
};

interface ColumnsProps {
  columns: readonly [first: ReactNode, second: ReactNode, third: ReactNode];
  template: keyof typeof TEMPLATES;
}

function RowColumns({ columns: [first, ...others], template }: ColumnsProps) {
  return (
    <span className={mergeClasses('grid w-full items-center gap-3', TEMPLATES[template])}>
      <span className="truncate font-medium">{first}</span>
      {others.map((column, index) => (
        // Columns keep their places.
        // eslint-disable-next-line react/no-array-index-key
        <span key={index} className="truncate text-muted-foreground tabular-nums">
          {column}
        </span>
      ))}
    </span>
  );
}

export const Code = ({ children }: { children: ReactNode }) => <code className="font-mono text-xs">{children}</code>;

const rowClass = 'on-tint min-h-9.75 flex-nowrap gap-3 py-0 pr-3';

const StatusSlot = ({ children }: { children: ReactNode }) => (
  <span className="grid w-24 flex-none justify-items-center text-xs text-muted-foreground">{children}</span>
);

interface ExpandableRowProps extends ColumnsProps {
  name: string;
  qaId: string;
  status: ReactNode;
  actions?: ReactNode;
  /** Stands before the columns; using it neither opens nor closes the row. */
  leading?: ReactNode;
  /** Called only while the row is open. */
  details: () => ReactNode;
}

export function ExpandableRow({ name, qaId, status, actions, leading, details, ...columns }: ExpandableRowProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen} data-qa-id={qaId}>
      <SettingsRow.Row className={rowClass}>
        {leading && <span className="relative z-1 flex flex-none">{leading}</span>}
        <SettingsRow.Trigger aria-label={`${isOpen ? 'Hide' : 'Show'} details for ${name}`}>
          <RowColumns {...columns} />
        </SettingsRow.Trigger>
        {actions && <span className="relative z-1 flex flex-none">{actions}</span>}
        <StatusSlot>{status}</StatusSlot>
        <ChevronDown
          data-qa-id="diagnostics-row-chevron"
          className={mergeClasses(
            'size-3.5 flex-none text-muted-foreground transition-transform',
            isOpen && 'rotate-180',
          )}
        />
      </SettingsRow.Row>
      <CollapsibleContent className="on-tint rounded-b-[inherit] bg-state-hover">
        {isOpen && details()}
      </CollapsibleContent>
    </Collapsible>
  );
}

interface OpenRowProps extends ColumnsProps {
  name: string;
  qaId: string;
  status: ReactNode;
  onOpen: () => void;
}

/** Leads to a page of its own. */
export const OpenRow = ({ name, qaId, status, onOpen, ...columns }: OpenRowProps) => (
  <SettingsRow.Row data-qa-id={qaId} className={rowClass}>
    <SettingsRow.Button aria-label={`Open ${name}`} onClick={onOpen}>
      <RowColumns {...columns} />
    </SettingsRow.Button>
    <StatusSlot>{status}</StatusSlot>
    <ChevronRight className="size-3.5 flex-none text-muted-foreground" />
  </SettingsRow.Row>
);

interface HeaderRowProps {
  title: ReactNode;
  subtitle?: ReactNode;
  status?: ReactNode;
}

export const HeaderRow = ({ title, subtitle, status }: HeaderRowProps) => (
  <SettingsRow.Row>
    <SettingsRow.Content>
      <SettingsRow.Title className="wrap-anywhere">{title}</SettingsRow.Title>
      {subtitle && <SettingsRow.Description>{subtitle}</SettingsRow.Description>}
    </SettingsRow.Content>
    {status && <SettingsRow.Actions>{status}</SettingsRow.Actions>}
  </SettingsRow.Row>
);

/** Keeps a row without a switch in line with those that have one. */
export const SwitchPlaceholder = () => <Switch size="sm" aria-hidden tabIndex={-1} disabled className="invisible" />;
