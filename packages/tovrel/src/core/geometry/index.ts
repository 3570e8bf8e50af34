export { box, type BoxOptions } from './box';
export { Curve, curve, type CurveLineOptions, type CurveOptions, type TubeOptions } from './Curve';
export { cylinder, type CylinderOptions } from './cylinder';
export { ellipse, type EllipseOptions } from './ellipse';
export {
  Geometry,
  VERTEX_ATTRIBUTES,
  type Deform,
  type GeometryOptions,
  type GeometrySource,
  type MorphTarget,
  type VertexAttribute,
} from './Geometry';
export { MeshBuilder } from './MeshBuilder';
export { sphere, type SphereOptions } from './sphere';
