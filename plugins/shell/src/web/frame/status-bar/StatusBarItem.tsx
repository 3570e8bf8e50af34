import type { ContributionOf } from '@vorn/kernel';
import { useKernel } from '@vorn/kernel/react';
import { statusBarItemPoint, type StatusBarTrigger, type StatusBarTriggerProps } from '@vorn/plugin-shell/contracts';
import { Button, type ButtonProps, mergeClasses, Popover, PopoverContent, PopoverTrigger } from '@vorn/ui';
import { type ComponentType, type ReactElement, type ReactNode, useState } from 'react';
import { Tooltipped } from '../../Tooltipped';

type StatusBarContribution = ContributionOf<typeof statusBarItemPoint>;

interface ItemProps {
  item: StatusBarContribution;
}

const TONES = {
  default: 'text-muted-foreground hover:text-foreground aria-expanded:text-foreground',
  warning: 'text-warning',
  error: 'text-destructive',
};

interface ItemButtonProps extends ItemProps {
  trigger: StatusBarTriggerProps;
  /** Makes the button open something. */
  wrap?: (button: ReactElement) => ReactElement;
  onClick?: ButtonProps['onClick'];
}

function ItemButton({ item: { metadata }, trigger, wrap = (button) => button, onClick }: ItemButtonProps) {
  const { icon: Icon, label, tone = 'default', ariaLabel, tooltip } = trigger;
  const button = (
    <Button
      variant="ghost"
      size="xs"
      aria-label={ariaLabel ?? metadata.title}
      data-tone={tone}
      onClick={onClick}
      className={mergeClasses('max-w-64 min-w-0 font-normal', TONES[tone])}
    >
      {Icon && <Icon />}
      {label && <span className="truncate">{label}</span>}
    </Button>
  );
  return <Tooltipped text={tooltip ?? metadata.title}>{wrap(button)}</Tooltipped>;
}

/** Lets the item say how its button looks now, and whether there is one. */
function renderTrigger(Trigger: StatusBarTrigger | undefined, render: (props: StatusBarTriggerProps) => ReactNode) {
  const renderShown = (props: StatusBarTriggerProps) => (props.hidden ? null : render(props));
  return Trigger ? <Trigger>{renderShown}</Trigger> : renderShown({});
}

function useItemCommand({ metadata: { command } }: StatusBarContribution): () => void {
  const { commands } = useKernel();
  return () => {
    if (command) commands.execute(command).catch(() => {});
  };
}

/** An item without code of its own: a button for its command. */
export function CommandItem({ item }: ItemProps) {
  const runCommand = useItemCommand(item);
  return item.metadata.command ? <ItemButton item={item} trigger={{}} onClick={runCommand} /> : null;
}

interface PopoverItemProps extends ItemProps {
  trigger: StatusBarTriggerProps;
  Content: ComponentType<{ close: () => void }>;
}

function PopoverItem({ item, trigger, Content }: PopoverItemProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <ItemButton item={item} trigger={trigger} wrap={(button) => <PopoverTrigger render={button} />} />
      <PopoverContent side="top" align={item.metadata.align} className="w-80">
        <Content close={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  );
}

export function ImplementedItem({ item }: ItemProps) {
  const runCommand = useItemCommand(item);
  const { implementation, metadata, key } = item;
  if (!implementation) return null;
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
      const { run = runCommand, Trigger } = implementation;
      return renderTrigger(Trigger, (trigger) => <ItemButton item={item} trigger={trigger} onClick={() => run()} />);
    }
    case 'popover': {
      const { Content, Trigger } = implementation;
      return renderTrigger(Trigger, (trigger) => <PopoverItem item={item} trigger={trigger} Content={Content} />);
    }
  }
}
