import type { ContributionOf } from '@vorn/kernel';
import { ContributionView, useContributions, useKernel } from '@vorn/kernel/react';
import { statusBarItemPoint, type StatusBarTrigger, type StatusBarTriggerProps } from '@vorn/plugin-shell/contracts';
import { Button, type ButtonProps, mergeClasses, Popover, PopoverContent, PopoverTrigger } from '@vorn/ui';
import { type ReactNode, useState } from 'react';

type Item = ContributionOf<typeof statusBarItemPoint>;

const TONES = { default: 'text-muted-foreground', warning: 'text-warning', error: 'text-destructive' };

function triggerButtonProps({ metadata }: Item, trigger: StatusBarTriggerProps): ButtonProps {
  const { icon: Icon, label, tone = 'default', ariaLabel, tooltip } = trigger;
  return {
    variant: 'ghost',
    size: 'sm',
    'aria-label': ariaLabel ?? metadata.title,
    title: tooltip ?? metadata.title,
    className: mergeClasses('max-w-64 font-normal', TONES[tone]),
    children: (
      <>
        {Icon && <Icon />}
        {label && <span className="truncate">{label}</span>}
      </>
    ),
  };
}

/** Lets the item say how its button looks now. */
function withTrigger(Trigger: StatusBarTrigger | undefined, render: (props: StatusBarTriggerProps) => ReactNode) {
  const renderShown = (props: StatusBarTriggerProps) => (props.hidden ? null : render(props));
  return Trigger ? <Trigger>{renderShown}</Trigger> : renderShown({});
}

interface PopoverItemProps {
  item: Item;
  trigger: StatusBarTriggerProps;
  content: (close: () => void) => ReactNode;
}

function PopoverItem({ item, trigger, content }: PopoverItemProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger render={<Button {...triggerButtonProps(item, trigger)} />} />
      <PopoverContent side="top" align={item.metadata.align} className="w-80">
        {content(() => setOpen(false))}
      </PopoverContent>
    </Popover>
  );
}

function StatusBarItem({ item }: { item: Item }) {
  const { commands } = useKernel();
  const { implementation, metadata, key } = item;
  const runCommand = () => {
    if (metadata.command) void commands.execute(metadata.command).catch(() => {});
  };
  if (!implementation) {
    return metadata.command ? <Button {...triggerButtonProps(item, {})} onClick={runCommand} /> : null;
  }
  if (implementation.kind !== metadata.kind) {
    console.warn(
      `[vorn.shell] ${key} is declared a ${metadata.kind} status item but implemented as a ${implementation.kind}.`,
    );
    return null;
  }
  if (implementation.kind === 'view') return <implementation.Component />;
  if (implementation.kind === 'action') {
    const { run = runCommand, Trigger } = implementation;
    return withTrigger(Trigger, (trigger) => <Button {...triggerButtonProps(item, trigger)} onClick={run} />);
  }
  const { Content, Trigger } = implementation;
  return withTrigger(Trigger, (trigger) => (
    <PopoverItem item={item} trigger={trigger} content={(close) => <Content close={close} />} />
  ));
}

/** What goes on beside the page. There is no bar while nothing has anything to say. */
export function StatusBar() {
  const items = useContributions(statusBarItemPoint);
  if (items.length === 0) return null;
  const group = (align: 'start' | 'end') => (
    <div className={mergeClasses('flex min-w-0 items-center', align === 'end' && 'ml-auto')}>
      {items
        .filter(({ metadata }) => metadata.align === align)
        .map((item) => (
          <ContributionView key={item.key} contribution={item} select={() => () => <StatusBarItem item={item} />} />
        ))}
    </div>
  );
  return (
    <div
      role="status"
      data-slot="status-bar"
      className="on-tint -mt-2 hidden h-(--title-bar-height) flex-none items-center pr-2 pl-1.5 has-[>div>*]:flex"
    >
      {group('start')}
      {group('end')}
    </div>
  );
}
