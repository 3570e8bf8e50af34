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
  MAT4_EPSILON,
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
export {
  invertQuat,
  multiplyQuat,
  normalizeQuat,
  quatFromAxisAngle,
  quatFromEuler,
  quatFromMat3,
  slerpQuat,
} from './quaternions';
export { optionalVec3, Vec3, vectorInput, type VectorInput } from './Vec3';
export {
  addVec3,
  crossVec3,
  distanceVec3,
  dotVec3,
  lengthVec3,
  lerpVec3,
  negateVec3,
  normalizeVec3,
  perpendicularBasis,
  rangeOf,
  scaleVec3,
  subVec3,
  transformMat4Vec3,
  transformQuatVec3,
  type Floats,
  type Numbers,
} from './vectors';
