export { Box3 } from './Box3';
export { Euler } from './Euler';
export { Mat4 } from './Mat4';
export {
  composeMat4,
  createIdentityMat4,
  determinantMat4,
  identityMat3,
  invertMat4,
  lookAtMat4,
  mat3FromMat4,
  multiplyMat4,
  normalMatrix3,
  orthographicMat4,
  perspectiveMat4,
  rotationOfMat4,
  setIdentityMat4,
  targetToMat4,
} from './matrices';
export { plainArrayResults } from './plainArrayResults';
export { Quat, type QuatInput } from './Quat';
export { quatFromAxisAngle, quatFromEuler, quatFromMat3 } from './quaternions';
export { optionalVec3, Vec3, type VectorInput } from './Vec3';
export {
  crossVec3,
  distanceVec3,
  dotVec3,
  lerpVec3,
  negateVec3,
  normalizeVec3,
  perpendicularBasis,
  rangeOf,
  subVec3,
  transformMat4Vec3,
  transformQuatVec3,
  type Floats,
  type Numbers,
} from './vectors';
