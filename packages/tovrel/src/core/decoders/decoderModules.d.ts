/**
 * Types for the virtual modules that loadDecoder imports; their results are unknown, so it casts
 * them itself.
 */
declare module 'virtual:basis-transcoder' {
  const createTranscoder: (options: { wasmBinary: ArrayBuffer }) => Promise<unknown>;
  export default createTranscoder;
}
declare module 'virtual:draco-decoder' {
  const createDecoder: (options: {
    wasmBinary: ArrayBuffer;
    onModuleLoaded: (module: unknown) => void;
  }) => Promise<unknown>;
  export default createDecoder;
}
