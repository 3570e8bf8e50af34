import { MediaViewer, type ViewerItem } from '@vorn/ui/media';
import type { FileViewProps } from './viewers';

const stay = () => {};

const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1);

const Shown = ({ item, keyboardRef }: { item: ViewerItem } & Pick<FileViewProps, 'keyboardRef'>) => (
  <MediaViewer items={[item]} index={0} onIndexChange={stay} hideTitle className="flex-1" {...{ keyboardRef }} />
);

/** A picture, to zoom and to keep. */
export function ImageFileView({ document: { file }, relativePath, keyboardRef }: FileViewProps) {
  if (file?.kind !== 'image') return null;
  const filename = nameOf(relativePath);
  const src = `data:${file.mimeType};base64,${file.base64}`;
  return <Shown item={{ kind: 'image', id: relativePath, src, alt: filename, filename }} {...{ keyboardRef }} />;
}

/** A diagram as it is drawn from the text, also from words that are not saved yet. */
export const DiagramFileView = ({ document: { draft }, relativePath, keyboardRef }: FileViewProps) => (
  <Shown item={{ kind: 'mermaid', id: relativePath, code: draft, label: nameOf(relativePath) }} {...{ keyboardRef }} />
);
