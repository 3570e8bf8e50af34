import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/kernel/react';
import { MonitorSmartphone } from 'lucide-react';
import { LOCAL_MODEL_SERVER, LOCAL_MODEL_SETTINGS_SECTION, localInferencePlugin } from '../contracts';
import { createLocalModelSource } from './chat-source/createLocalModelSource';

export const localInferenceWebPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(localInferencePlugin.settingsSections[LOCAL_MODEL_SETTINGS_SECTION], {
      component: lateView(async () => (await import('./page/LocalModelServerPage')).LocalModelServerPage),
      icon: MonitorSmartphone,
    });
    sdk.extensions.implement(localInferencePlugin.modelSources[LOCAL_MODEL_SERVER], createLocalModelSource(sdk));
  },
});
