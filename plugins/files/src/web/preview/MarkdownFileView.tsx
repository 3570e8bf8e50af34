import { useQuery } from '@tanstack/react-query';
import { FindScope, type MarkdownComponents, MarkdownView } from '@vorn/ui';
import { mermaidMarkdownComponents } from '@vorn/ui/media';
import { type ComponentProps, useMemo } from 'react';
import { documentsObject } from '../../contracts';
import { createExistenceBatcher, createFileLinkMarkdown } from '../file-links/createFileLinkMarkdown';
import { resolveWorkspaceFileTarget } from '../file-links/detect';
import type { FileViewProps } from '../pane/viewers';
import { useFilesServices } from '../services';

/** A picture of the same folder. Pictures from elsewhere are not fetched: their words stand in their place. */
function FolderImage({
  folder,
  relativeTo,
  src = '',
  alt,
}: Pick<ComponentProps<'img'>, 'src' | 'alt'> & { folder: string; relativeTo: string }) {
  const { sdk } = useFilesServices();
  const words = alt || src;
  const target = resolveWorkspaceFileTarget(src, [{ path: folder, isPrimary: true }], relativeTo);
  const { data: file } = useQuery({
    queryKey: ['vorn.files', 'image', folder, target?.relativePath],
    queryFn: async () => (target && (await sdk.domainObjects.get(documentsObject)?.methods.read(target))) ?? null,
    enabled: target !== undefined,
  });
  return file?.kind === 'image' ? (
    <img src={`data:${file.mimeType};base64,${file.base64}`} alt={alt ?? ''} className="max-w-full rounded-lg" />
  ) : (
    <span className="text-muted-foreground">{words}</span>
  );
}

/** A Markdown file as a page to read. */
export function MarkdownFileView({
  workSessionId,
  workspaceDirectory,
  relativePath,
  document,
  openFile,
  keyboardRef,
}: FileViewProps) {
  const { sdk, queries } = useFilesServices();
  const { extensions, components } = useMemo(() => {
    const folders = [{ path: workspaceDirectory, isPrimary: true }];
    const existence = createExistenceBatcher(sdk);
    const services = { sdk, queries, existence, workSessionId, onOpenFile: openFile };
    const images: MarkdownComponents = {
      img: ({ src, alt }) => (
        <FolderImage
          folder={workspaceDirectory}
          relativeTo={relativePath}
          {...(typeof src === 'string' && { src })}
          {...(alt && { alt })}
        />
      ),
    };
    return {
      extensions: [createFileLinkMarkdown({ folders, relativeTo: relativePath }, services), mermaidMarkdownComponents],
      components: images,
    };
  }, [sdk, queries, workSessionId, workspaceDirectory, relativePath, openFile]);
  return (
    <FindScope placeholder="Find in file" qaPrefix="file-find" className="min-h-0 flex-1">
      <div ref={keyboardRef} tabIndex={-1} className="chat-text h-full overflow-y-auto px-6 py-5 outline-hidden">
        <MarkdownView text={document.draft} extensions={extensions} components={components} className="max-w-3xl" />
      </div>
    </FindScope>
  );
}
