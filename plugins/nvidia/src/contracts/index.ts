export { NVIDIA_MODEL_CATALOG, NVIDIA_LAUNCH_RECIPES, nvidiaPlugin } from './manifest';
