/** Where a JPEG tells how its camera was held. Its numbers may begin with either end. */
const ORIENTATION =
  // oxlint-disable-next-line no-control-regex
  /^\xFF\xD8[^]*?Exif\0\0(?:MM[^]*?\x01\x12\0\x03\0\0\0\x01\0|II[^]*?\x12\x01\x03\0\x01\0\0\0)([\x01-\x08])/;

/** Whether a photo stands upright only for those who heed its orientation. Models do not. */
export async function isTurned(file: Blob): Promise<boolean> {
  const start = new TextDecoder('latin1').decode(await file.slice(0, 65_536).arrayBuffer());
  return (ORIENTATION.exec(start)?.[1] ?? '\x01') !== '\x01';
}
