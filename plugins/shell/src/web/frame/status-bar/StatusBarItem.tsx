/*
 * Turns a status bar contribution into a button, a button with a popover, or a view of its own. An
 * item with an implementation goes through `ContributionView` to `StatusBarItem`, which checks its
 * kind and picks the branch. One without an implementation becomes a plain button for its command,
 * or nothing if it names none. For actions and popovers `renderTrigger` first obtains how the
 * button looks now, and both hand that to the same helpers for button props and tooltip.
 */
import type { ContributionOf } from '@vorn/kernel';
import { ContributionView, useKernel } from '@vorn/kernel/react';
import {
  type StatusBarItemImplementation,
  statusBarItemPoint,
  type StatusBarTrigger,
  type StatusBarTriggerProps,
} from '@vorn/plugin-shell/contracts';
import { Button, type ButtonProps, mergeClasses, Popover, PopoverContent, PopoverTrigger } from '@vorn/ui';
import { type ReactNode, useState } from 'react';
import { Tooltipped } from '../../Tooltipped';

type StatusBarContribution = ContributionOf<typeof statusBarItemPoint>;
type ImplementationOf<Kind> = Extract<StatusBarItemImplementation, { kind: Kind }>;

interface ItemProps {
  item: StatusBarContribution;
}

const TONES = {
  default: 'text-muted-foreground hover:text-foreground aria-expanded:text-foreground',
  warning: 'text-warning',
  error: 'text-destructive',
};

/** How the button of an item looks, by what its trigger says now. */
function statusBarButtonProps({ metadata }: StatusBarContribution, trigger: StatusBarTriggerProps) {
  // A trigger may be empty: without `tone` the colours of `default` apply, and without `ariaLabel`
  // the title names the button.
  const { icon: Icon, label, tone = 'default', ariaLabel } = trigger;
  return {
    variant: 'ghost',
    size: 'xs',
    'aria-label': ariaLabel ?? metadata.title,
    'data-tone': tone,
    className: mergeClasses('max-w-64 min-w-0 font-normal', TONES[tone]),
    children: (
      <>
        {Icon && <Icon />}
        {label && <span className="truncate">{label}</span>}
      </>
    ),
  } satisfies ButtonProps & { 'data-tone': string };
}

/**
 * Only a missing tooltip falls back to the title; an empty text is passed on as it is.
 */
const tooltipOf = ({ metadata }: StatusBarContribution, { tooltip }: StatusBarTriggerProps) =>
  tooltip ?? metadata.title;

interface StatusBarActionItemProps extends ItemProps {
  trigger: StatusBarTriggerProps;
  /** Without one, the item runs its command. */
  run?: (() => void) | undefined;
}

function StatusBarActionItem({ item, trigger, run }: StatusBarActionItemProps) {
  const { commands } = useKernel();
  const { command } = item.metadata;
  // Used only when the item brings no `run`. With neither a `run` nor a command a click does
  // nothing.
  const runCommand = () => {
    // Of a command that fails the status bar says nothing.
    if (command) commands.execute(command).catch(() => {});
  };
  return (
    <Tooltipped text={tooltipOf(item, trigger)}>
      <Button {...statusBarButtonProps(item, trigger)} onClick={() => (run ?? runCommand)()} />
    </Tooltipped>
  );
}

interface StatusBarPopoverItemProps extends ItemProps {
  trigger: StatusBarTriggerProps;
  Content: ImplementationOf<'popover'>['Content'];
}

function StatusBarPopoverItem({ item, trigger, Content }: StatusBarPopoverItemProps) {
  // Held here, not left to the popover, so that the content can close it through its `close` prop.
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <Tooltipped text={tooltipOf(item, trigger)}>
        <PopoverTrigger render={<Button {...statusBarButtonProps(item, trigger)} />} />
      </Tooltipped>
      <PopoverContent aria-label={item.metadata.title} side="top" align={item.metadata.align} className="w-80">
        <Content close={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  );
}

/** Lets the item say how its button looks now, and whether there is one. */
function renderTrigger(Trigger: StatusBarTrigger | undefined, render: (props: StatusBarTriggerProps) => ReactNode) {
  // A `Trigger` gets this function as its child and calls it with the props of the moment. Hidden
  // props render null, so the whole item goes: an open popover is unmounted with its button and
  // comes back closed.
  const renderShown = (props: StatusBarTriggerProps) => (props.hidden ? null : render(props));
  return Trigger ? <Trigger>{renderShown}</Trigger> : renderShown({});
}

function StatusBarItem({ item }: ItemProps) {
  const { implementation, metadata, key } = item;
  if (!implementation) return null;
  // The declared kind and the implemented one can disagree. Such an item is left out with a
  // warning, since the popover, for one, takes its alignment and title from the metadata.
  if (implementation.kind !== metadata.kind) {
    console.warn(
      `[vorn.shell] ${key} is declared a ${metadata.kind} status item but implemented as a ${implementation.kind}.`,
    );
    return null;
  }
  switch (implementation.kind) {
    case 'view':
      return <implementation.Component />;
    case 'action': {
      const { run, Trigger } = implementation;
      return renderTrigger(Trigger, (trigger) => <StatusBarActionItem {...{ item, trigger, run }} />);
    }
    case 'popover': {
      const { Content, Trigger } = implementation;
      return renderTrigger(Trigger, (trigger) => <StatusBarPopoverItem {...{ item, trigger, Content }} />);
    }
  }
}

/**
 * Gives the same component for each item, so React keeps an item's state, such as an open popover,
 * from one render to the next.
 */
const selectItem = () => StatusBarItem;

/** An item without code of its own is a button for its command. */
export function renderStatusBarContribution(item: StatusBarContribution): ReactNode {
  if (item.implementation) {
    return <ContributionView key={item.key} contribution={item} select={selectItem} props={{ item }} />;
  }
  return item.metadata.command ? <StatusBarActionItem key={item.key} item={item} trigger={{}} /> : null;
}
