/*
 * Draws a picture from the document's base64 content, scaled down to fit, and nothing for any
 * other kind.
 */
import type { FileViewProps } from './viewers';

export function ImageFileView({ document: { file }, relativePath }: FileViewProps) {
  if (file?.kind !== 'image') return null;
  return (
    <div className="grid min-h-0 flex-1 place-items-center overflow-auto p-4">
      <img src={`data:${file.mimeType};base64,${file.base64}`} alt={relativePath} className="max-h-full max-w-full" />
    </div>
  );
}
