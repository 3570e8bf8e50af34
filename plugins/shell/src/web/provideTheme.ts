import type { PluginSdk } from '@vorn/kernel';
import { createWindowTheme } from '@vorn/ui';
import { appearanceObject, themeObject } from '../contracts';

/** Colours this window and says which theme it shows. While no saved appearance is there, the last one stays. */
export function provideTheme(sdk: PluginSdk): void {
  sdk.domainObjects.provide(themeObject, (provider) => {
    const windowTheme = createWindowTheme(sdk.domainObjects.get(appearanceObject)?.getState());
    return {
      initialState: windowTheme.theme(),
      methods: {},
      start() {
        sdk.onDispose(windowTheme.start((theme) => provider.setState(theme)));
        sdk.domainObjects.track(appearanceObject, {
          added(appearance) {
            windowTheme.connect(appearance.getState(), (adopted) => appearance.methods.update(adopted));
            appearance.subscribe(windowTheme.show);
          },
        });
      },
    };
  });
}
