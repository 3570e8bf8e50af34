/*
 * Draws a composer button from a description and takes one of two forms. With a label it is a text
 * button with a native title; without one it is a round icon button whose tooltip falls back to
 * the title. A hidden description draws nothing.
 */
import type { ComposerButton } from '@vorn/plugin-chat/contracts';
import { Spinner } from '@vorn/ui';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { accentProps, triggerClass } from './triggerStyle';

interface ActionButtonProps {
  id: string;
  title: string;
  description: ComposerButton;
  run: () => void;
}

export function ActionButton({ id, title, description, run }: ActionButtonProps) {
  const { hidden, icon: Icon, label, tooltip, ariaLabel = title, busy = false, disabled, color } = description;
  if (hidden) return null;
  // Both forms share these. When not busy, aria-busy is left out instead of being set to false.
  const attributes = {
    'data-qa-id': `vorn-composer-action-${id}`,
    'aria-label': ariaLabel,
    'aria-busy': busy || undefined,
    disabled,
    onClick: run,
  };
  if (label !== undefined) {
    return (
      <button type="button" title={tooltip} {...attributes} {...accentProps(color)} className={triggerClass}>
        {Icon && <Icon />}
        <span data-slot={`composer-${id}-label`} className="whitespace-nowrap">
          {label}
        </span>
      </button>
    );
  }
  // Here the spinner takes the icon's place while busy; the labelled form keeps its icon and tells
  // it through aria-busy.
  return (
    <TooltipIconButton
      size="icon-sm"
      tooltip={tooltip ?? title}
      {...attributes}
      className="aui-composer-add-attachment rounded-full text-[color-mix(in_oklab,var(--foreground)_62%,var(--muted-foreground))]"
    >
      {busy ? <Spinner /> : Icon && <Icon />}
    </TooltipIconButton>
  );
}
