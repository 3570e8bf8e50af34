/**
 * Gives the fflate module that three bundles a typed `inflateSync`.
 */
declare module 'three/examples/jsm/libs/fflate.module.js' {
  export function inflateSync(data: Uint8Array): Uint8Array;
}
