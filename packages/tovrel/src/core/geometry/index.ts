export { box, type BoxOptions } from './box';
export { Curve, curve, type CurveLineOptions, type CurveOptions, type TubeOptions } from './Curve';
export { cylinder, type CylinderOptions } from './cylinder';
export { ellipse, type EllipseOptions } from './ellipse';
export { Geometry, type GeometryOptions } from './Geometry';
export { sphere, type SphereOptions } from './sphere';
