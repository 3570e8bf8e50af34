/*
 * Binds the composer's action points to their components. The kind given with each tells which
 * parts come along: a button, a menu, a view, or a popover with separate trigger and content.
 */
import type { PluginSdk } from '@vorn/kernel';
import { chatPlugin } from '@vorn/plugin-chat/contracts';
import { ModelSelectorPopover } from '../model/ModelSelectorPopover';
import { ModelSelectorTrigger } from '../model/ModelSelectorTrigger';
import { AgentMenu } from './AgentMenu';
import { ApprovalModeMenu } from './ApprovalModeMenu';
import { AddAttachmentButton } from './AddAttachmentButton';
import { UnavailableFoldersButton } from './UnavailableFoldersButton';

export function registerComposerActions({ extensions }: PluginSdk): void {
  const actions = chatPlugin.composerActions;
  extensions.implement(actions.attach, { kind: 'action', Button: AddAttachmentButton });
  extensions.implement(actions.agent, { kind: 'menu', Menu: AgentMenu });
  extensions.implement(actions.model, {
    kind: 'popover',
    Trigger: ModelSelectorTrigger,
    Content: ModelSelectorPopover,
  });
  extensions.implement(actions.approval, { kind: 'menu', Menu: ApprovalModeMenu });
  extensions.implement(actions['unavailable-folders'], {
    kind: 'view',
    // Called as a plain function, so its hooks belong to this component. The wrapper is made once
    // per registration, which keeps its identity stable between renders.
    Component: (context) => UnavailableFoldersButton({ ...context, compact: true }),
  });
  // The same view without compact, so the draft's button has the larger size.
  extensions.implement(actions['unavailable-folders-draft'], { kind: 'view', Component: UnavailableFoldersButton });
}
