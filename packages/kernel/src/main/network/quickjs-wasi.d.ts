/**
 * Types the inlined QuickJS WebAssembly import as a string, its address.
 */
declare module 'quickjs-wasi/quickjs.wasm?url&inline' {
  const address: string;
  export default address;
}
