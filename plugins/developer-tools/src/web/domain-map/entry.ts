/*
 * Implements the map's sidebar panel and settings section, both behind dynamic imports, and keeps
 * a context value in step with mapVisibility until the plugin is disposed.
 */
import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { Orbit } from 'lucide-react';
import { DOMAIN_MAP_VISIBLE_CONTEXT_KEY, domainMapPlugin } from '../../contracts';
import { displayPreferences } from './panel/displayPreferences';
import { mapVisibility } from './visibility';

const Panel = lateView(async () => (await import('./panel/DomainMapPanel')).DomainMapPanel);
const Settings = lateView(async () => (await import('./DomainMapSettings')).DomainMapSettings);
/**
 * Takes what follows the first slash, so 'a/b' gives 'b'. Without a slash indexOf gives -1 and the
 * key stays whole.
 */
const VISIBLE = DOMAIN_MAP_VISIBLE_CONTEXT_KEY.slice(DOMAIN_MAP_VISIBLE_CONTEXT_KEY.indexOf('/') + 1);

export const domainMapRendererPlugin = definePlugin({
  register(sdk) {
    displayPreferences.reset();
    const publish = () => sdk.context.set(VISIBLE, mapVisibility.current);
    // Sets the value at registration, without waiting for a first change.
    publish();
    sdk.onDispose(mapVisibility.subscribe(publish));
    sdk.extensions.implement(domainMapPlugin.rightSidebarPanels['domain-map'], { component: Panel, icon: Orbit });
    sdk.extensions.implement(domainMapPlugin.settingsSections['domain-map'], { component: Settings, icon: Orbit });
  },
});
