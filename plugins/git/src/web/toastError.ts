/*
 * Shows an error toast from a title and an optional description.
 */
import { showToast } from '@vorn/plugin-shell/contracts';

export const toastError = (sdk: Parameters<typeof showToast>[0], title: string, description?: string): void =>
  showToast(sdk, { level: 'error', title, description });
