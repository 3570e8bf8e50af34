import type { PluginSdk } from '@vorn/kernel';
import { type ComposerActionImplementation, composerActionPoint } from '@vorn/plugin-chat/contracts';
import { ModelSelectorPopover, ModelSelectorTrigger } from '../model/ModelSelectorPopover';
import { AgentMenu } from './AgentMenu';
import { ApprovalModeMenu } from './ApprovalModeMenu';
import { AddAttachmentButton } from './AddAttachmentButton';
import { UnavailableFoldersButton } from './UnavailableFoldersButton';

/** By the contribution's id. */
const composerActionTable: Readonly<Record<string, ComposerActionImplementation>> = {
  attach: { kind: 'action', Button: AddAttachmentButton },
  agent: { kind: 'menu', Menu: AgentMenu },
  model: { kind: 'popover', Trigger: ModelSelectorTrigger, Content: ModelSelectorPopover },
  approval: { kind: 'menu', Menu: ApprovalModeMenu },
  'unavailable-folders': {
    kind: 'view',
    Component: (context) => UnavailableFoldersButton({ ...context, compact: true }),
  },
  'unavailable-folders-draft': { kind: 'view', Component: UnavailableFoldersButton },
};

export function registerComposerActions(sdk: PluginSdk): void {
  for (const [id, implementation] of Object.entries(composerActionTable)) {
    sdk.extensions.implement(composerActionPoint, id, implementation);
  }
}
