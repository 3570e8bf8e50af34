import { MediaViewer, type ViewerItem } from '@vorn/ui/media';
import type { FileViewProps } from './viewers';

const stay = () => {};

const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1);

const Shown = ({ item }: { item: ViewerItem }) => (
  <MediaViewer items={[item]} index={0} onIndexChange={stay} hideTitle className="flex-1" />
);

/** A picture, to zoom and to keep. */
export function ImageFileView({ document: { file }, relativePath }: FileViewProps) {
  if (file?.kind !== 'image') return null;
  const filename = nameOf(relativePath);
  const src = `data:${file.mimeType};base64,${file.base64}`;
  return <Shown item={{ kind: 'image', id: relativePath, src, alt: filename, filename }} />;
}

/** A diagram as it is drawn from the text, also from words that are not saved yet. */
export const DiagramFileView = ({ document: { draft }, relativePath }: FileViewProps) => (
  <Shown item={{ kind: 'mermaid', id: relativePath, code: draft, label: nameOf(relativePath) }} />
);
