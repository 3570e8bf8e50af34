import { lateView } from '@vorn/kernel/react';

export const LateSettings = lateView(async () => (await import('./host/SettingsModal')).SettingsModal);
