/*
 * Draws a provider in the settings list, along with a placeholder of the same shape for the time
 * of loading. A row with children becomes a collapsible whose open state belongs to the caller;
 * one without is a plain line that ignores isOpen. The summary and the column of actions are
 * shared by both forms, which keeps them aligned. When an open row closes, the row takes the
 * keyboard back if it would otherwise be lost.
 */
import type { AiProviderInfo } from '@vorn/plugin-core/contracts';
import {
  Button,
  Collapsible,
  CollapsibleContent,
  FieldError,
  ProviderLogo,
  SettingsFold,
  SettingsRow,
  Skeleton,
  SkeletonText,
} from '@vorn/ui';
import { Trash2 } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Tooltipped } from '../../../Tooltipped';
import { providerSourceLabel } from '../rules/providerCatalog';

export const ProviderRowSummary = ({ provider }: { provider: AiProviderInfo }) => (
  <>
    <ProviderLogo provider={provider.id} variant="color" size={18} fallbackLabel={provider.name} />
    <SettingsRow.Content>
      <SettingsRow.Title>{provider.name}</SettingsRow.Title>
      <SettingsRow.Description>{providerSourceLabel(provider)}</SettingsRow.Description>
    </SettingsRow.Content>
  </>
);

/** The actions stand in columns through the whole list; what a row lacks leaves its place empty. */
const RowActions = ({ children }: { children: ReactNode }) => (
  <SettingsRow.Actions className="-mr-1.75 gap-1">{children}</SettingsRow.Actions>
);

interface DeleteProviderButtonProps {
  name: string;
  disabled: boolean;
  onClick: () => void;
}

/**
 * The name and onClick are taken out, so the spread that follows the click handler adds only
 * disabled and cannot replace the handler. A click's detail counts presses in quick succession: 1
 * for the first, 2 for the second of a double click, and 0 when the keyboard made it, so keyboard
 * use still passes the test.
 */
const DeleteProviderButton = ({ name, onClick, ...button }: DeleteProviderButtonProps) => (
  <Tooltipped text={`Delete ${name}`}>
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={`Delete ${name}`}
      className="text-muted-foreground hover:text-foreground"
      // The next row comes to its place, and is not what the second click of a double one means.
      onClick={(event) => event.detail < 2 && onClick()}
      {...button}
    >
      <Trash2 className="size-3.5" />
    </Button>
  </Tooltipped>
);

interface ProviderRowProps {
  provider: AiProviderInfo;
  pending: boolean;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** Without it, the provider cannot be removed here. */
  onDelete?: (() => void) | undefined;
  /** Why the last removal failed. */
  problem?: string | undefined;
  /** What the row holds; without it the row does not open. */
  children?: ReactNode;
  /** What the row opens, for its toggle's name. */
  holds?: 'settings' | 'details';
}

/** A connected provider. */
export function ProviderRow({
  provider,
  pending,
  isOpen,
  onOpenChange,
  onDelete,
  problem,
  children,
  holds = 'settings',
}: ProviderRowProps) {
  const { name } = provider;
  const trigger = useRef<HTMLButtonElement>(null);
  const fold = useRef<HTMLDivElement>(null);
  // The work is in the cleanup, which runs when isOpen turns false or the row goes away. Both
  // elements are taken from the refs at opening, since the refs may be empty by then.
  useEffect(() => {
    if (!isOpen) return undefined;
    const [button, content] = [trigger.current, fold.current];
    return () => {
      // The keyboard was in what has just closed.
      const { activeElement, body } = document;
      // The body is the active element when the one that had the keyboard has been removed. If the
      // person has already moved on to some other control, the condition fails and the keyboard
      // stays there.
      if (activeElement === body || content?.contains(activeElement)) {
        // Without preventScroll the browser could move the list to bring the toggle into view.
        button?.focus({ preventScroll: true });
      }
    };
  }, [isOpen]);
  // Without onDelete this is undefined and nothing is drawn for it.
  const deleteButton = onDelete && <DeleteProviderButton name={name} disabled={pending} onClick={onDelete} />;
  const reason = problem !== undefined && <FieldError className="-mt-1 pr-4 pb-3 pl-11.5">{problem}</FieldError>;
  // The empty span has the width of the missing toggle, so the delete button stands in the same
  // column as in rows that open.
  if (!children) {
    return (
      <div>
        <SettingsRow.Row>
          <ProviderRowSummary provider={provider} />
          <RowActions>
            {deleteButton}
            <span className="w-control-sm" />
          </RowActions>
        </SettingsRow.Row>
        {reason}
      </div>
    );
  }
  // Shared by the wide trigger and the small toggle, so two buttons answer to this name. The small
  // one has tabIndex -1, which leaves a single tab stop for opening the row.
  const label = `Toggle ${name} ${holds}`;
  return (
    <Collapsible open={isOpen} onOpenChange={onOpenChange}>
      <SettingsRow.Row className={isOpen ? undefined : 'rounded-b-[inherit]'}>
        <SettingsRow.Trigger ref={trigger} aria-label={label} className="gap-3">
          <ProviderRowSummary provider={provider} />
        </SettingsRow.Trigger>
        <RowActions>
          {deleteButton}
          <SettingsRow.Toggle label={label} open={isOpen} tabIndex={-1} className="text-muted-foreground" />
        </RowActions>
      </SettingsRow.Row>
      {reason}
      <CollapsibleContent className="rounded-b-[inherit]">
        <SettingsFold ref={fold} role="region" aria-label={`${name} ${holds}`}>
          {children}
        </SettingsFold>
      </CollapsibleContent>
    </Collapsible>
  );
}

/**
 * Built from the same row parts as a real one, with a bare icon for the delete button and a span
 * for the toggle, so little shifts when the providers arrive. It is hidden from screen readers.
 */
export const ProviderRowPlaceholder = () => (
  <SettingsRow.Row aria-hidden className="animate-late">
    <Skeleton className="size-4.5 rounded-sm px-0" />
    <SettingsRow.Content>
      <SettingsRow.Title>
        <SkeletonText className="w-24" />
      </SettingsRow.Title>
      <SettingsRow.Description>
        <SkeletonText className="w-40" />
      </SettingsRow.Description>
    </SettingsRow.Content>
    <RowActions>
      <Trash2 className="m-1.75 size-3.5 text-muted-foreground opacity-50" />
      <span className="w-control-sm" />
    </RowActions>
  </SettingsRow.Row>
);
