import { definePlugin } from '@vorn/kernel';
import { LOCAL_MODEL_SERVER, localInferencePlugin } from '../contracts';
import { createLocalModelSource } from './chat-source/createLocalModelSource';

export const localInferenceWebPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(localInferencePlugin.modelSources[LOCAL_MODEL_SERVER], createLocalModelSource(sdk));
  },
});
