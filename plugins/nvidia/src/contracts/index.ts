export {
  NVIDIA_MODEL_CATALOG,
  NVIDIA_LAUNCH_RECIPES,
  NVIDIA_SUPPORTED_CONTEXT_KEY,
  nvidiaPlugin,
  nvidiaManifest,
  nvidiaDefinitions,
} from './manifest';
