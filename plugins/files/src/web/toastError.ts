import { messageOf, type PluginSdk } from '@vorn/kernel';
import { showToast } from '@vorn/plugin-shell/contracts';

/** Says in a toast what did not work, and why when the error tells. */
export const toastError = (sdk: Pick<PluginSdk, 'domainObjects'>, title: string, error: unknown): void =>
  showToast(sdk, { level: 'error', title, description: messageOf(error, 'Something went wrong.') });
