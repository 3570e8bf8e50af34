import type { ChatConfigImplementation } from '@vorn/plugin-core/contracts';
import { condaCliPermissions, condaToolPermission } from '../../shared/condaPermissions';
import { POLICY_INSTRUCTION, TOOL_DESCRIPTIONS } from './descriptions';

/** What every chat is told of conda. The agent asks before it changes anything from a shell, whatever else it may use. */
export const createCondaChatConfig = (isReady: () => boolean): ChatConfigImplementation => ({
  configure: () => ({
    permissions: condaCliPermissions(),
    instructions: [POLICY_INSTRUCTION],
    ...(!isReady() && { disableTools: Object.keys(TOOL_DESCRIPTIONS).map(condaToolPermission) }),
  }),
});
