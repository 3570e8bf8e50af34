/**
 * Loads the settings modal by dynamic import, wrapped in `lateView`.
 */
export const LateSettings = lateView(async () => (await import('./host/SettingsModal')).SettingsModal);
import { lateView } from '@vorn/ui';
