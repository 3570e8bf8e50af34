/*
 * Connects the chat's permission prompts, answer options and tool results to the conda logic
 * beside it. The decisions are plain functions imported directly, while the components that draw
 * the details and the card come through dynamic imports.
 */
import type { PluginSdk } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { environmentsPlugin } from '../../contracts';
import { condaPermissionTitle, needsCondaConfirmation } from './condaPermissions';
import { localPackageFileWarning } from './localPackageFile';
import { policyCardFor } from './policyCard';

const loadDetails = () => import('./CondaPermissionDetails');
const LatePolicyCard = lateView(async () => (await import('./CondaPolicyCard')).CondaPolicyCard);

/** What people read in the chat of the agent's work with conda. */
export function registerChatViews({ extensions }: PluginSdk): void {
  const { permissionRenderers, toolRenderers } = environmentsPlugin;
  extensions.implement(permissionRenderers['conda-tools'], {
    permissionTitle: condaPermissionTitle,
    PermissionDetail: lateView(async () => (await loadDetails()).CondaPermissionSummary),
    allowAlways: () => false,
  });
  extensions.implement(permissionRenderers['conda-cli'], {
    PermissionDetail: lateView(async () => (await loadDetails()).CondaLocalFileWarning),
    // A command that must be confirmed each time can't be allowed for good.
    allowAlways: (request) => !needsCondaConfirmation(request),
  });
  extensions.implement(permissionRenderers['local-file-answers'], {
    optionWarning: ({ label, description = '' }) => localPackageFileWarning(`${label} ${description}`),
  });
  extensions.implement(toolRenderers['conda-policy'], {
    isStandalone: (call) => policyCardFor(call) !== undefined,
    component({ Original, ...call }) {
      // The same test decides here and in isStandalone, so a call stands alone exactly when it has
      // a card; any other keeps its original view.
      const card = policyCardFor(call);
      return card ? <LatePolicyCard card={card} Original={Original} /> : <Original />;
    },
  });
}
