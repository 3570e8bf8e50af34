/*
 * Describes the menu that switches between manual and automatic approval, and leaves the drawing
 * to the caller. The mode shown comes from the shared domain state and not from the click, so a
 * choice shows once that state has changed.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { type ApprovalMode, autoApproveObject, type ComposerMenu } from '@vorn/plugin-chat/contracts';
import { toast } from '@vorn/ui';
import { Hand, type LucideIcon, ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';

interface Mode {
  label: string;
  shortLabel: string;
  /** How often the agent asks at all is another setting. */
  description: string;
  icon: LucideIcon;
}

/**
 * The order of the keys is the order of the menu entries. The short label stands on the trigger,
 * the long one in the list.
 */
const MODES: Readonly<Record<ApprovalMode, Mode>> = {
  manual: {
    label: 'Manually approve',
    shortLabel: 'Manual',
    description: 'You answer the requests in all sessions',
    icon: Hand,
  },
  auto: {
    label: 'Automatically approve',
    shortLabel: 'Auto',
    description: 'Most requests in all sessions, also waiting ones',
    icon: ShieldCheck,
  },
};

export function ApprovalModeMenu({ children }: { children: (menu: ComposerMenu) => ReactNode }) {
  const autoApprove = useDomainObject(autoApproveObject);
  // Until the state is known, the stricter mode is shown.
  const mode = useDomainState(autoApproveObject, (state) => state.mode) ?? 'manual';
  // An id other than "auto" becomes manual, so an unknown one cannot turn on automatic approval.
  // Without the domain object nothing is called, and the menu is disabled.
  const select = (id: string) =>
    autoApprove?.methods
      .setMode({ mode: id === 'auto' ? 'auto' : 'manual' })
      .catch(() => toast.error('Could not change the approval mode.'));
  return children({
    label: MODES[mode].shortLabel,
    icon: MODES[mode].icon,
    ariaLabel: `Approval mode: ${MODES[mode].shortLabel}`,
    value: mode,
    align: 'end',
    disabled: !autoApprove,
    items: Object.entries(MODES).map(([id, { label, description, icon }]) => ({ id, label, description, icon })),
    select,
  });
}
