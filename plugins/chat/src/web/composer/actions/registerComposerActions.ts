import type { PluginSdk } from '@vorn/kernel';
import { type ComposerActionImplementation, composerActionPoint } from '@vorn/plugin-chat/contracts';
import { ModelPopover, ModelTrigger } from '../model/ModelAction';
import { AgentAction } from './AgentAction';
import { ApprovalAction } from './ApprovalAction';
import { AttachAction } from './AttachAction';
import { UnavailableFoldersButton } from './UnavailableFoldersButton';

/** By the contribution's id. */
const composerActionTable: Readonly<Record<string, ComposerActionImplementation>> = {
  attach: { kind: 'action', Button: AttachAction },
  agent: { kind: 'menu', Menu: AgentAction },
  model: { kind: 'popover', Trigger: ModelTrigger, Content: ModelPopover },
  approval: { kind: 'menu', Menu: ApprovalAction },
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
