/*
 * Contributes the saved page as a view, with its module imported on demand, and the command that
 * opens it.
 */
import type { PluginSdk } from '@vorn/kernel';
import { workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { lateView } from '@vorn/ui';
import { textField } from '../commandInput';
import { openSavedPage } from './openSavedPage';

const SavedPage = lateView(async () => (await import('./SavedPage')).SavedPage);

export function registerSavedPage(sdk: PluginSdk): void {
  sdk.extensions.implement(workSessionsPlugin.workSessionsViews.saved, { component: SavedPage });
  sdk.extensions.implement(workSessionsPlugin.commands['show-saved'], (input) => {
    // Command input is free in form, so only two names pass as they are; a source of "menu" is
    // told as "palette".
    const source = textField(input, 'source');
    openSavedPage(sdk, source === 'sidebar' || source === 'toast-view' ? source : 'palette');
  });
}
