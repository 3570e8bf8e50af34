export { MATERIAL_PARTS } from './materialParts';
