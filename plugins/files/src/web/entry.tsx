/*
 * Registers the files plugin with the kernel. One set of services (query cache, registry of open
 * files, gone files, file reading) is built per registration and then shared: the pane gets it
 * through React context, the mentions, Markdown links and resource actions as an argument, so that
 * they work on the same state. The services must therefore exist before the extensions that use
 * them are implemented.
 */
import { QueryClient } from '@tanstack/react-query';
import { definePlugin, type PluginSdk } from '@vorn/kernel';
import { LateFileIcon, lateView } from '@vorn/ui';
import { Files } from 'lucide-react';
import { filesPanePath, filesPlugin } from '../contracts';
import { openTree } from './explorer/openTree';
import { createFileLinksExtension } from './file-links/createFileLinkMarkdown';
import { createFileMentionSource } from './mentions/createFileMentionSource';
import { registerFileReading } from './reading/registerFileReading';
import { createGoneFiles } from './registry/goneFiles';
import { connectOpenFiles, OpenFilesRegistry } from './registry/OpenFilesRegistry';
import { createUnsavedPanes } from './registry/unsavedPanes';
import { registerFileResourceActions } from './resourceActions';
import { type FilesServices, FilesServicesContext } from './services';

const FilesPane = lateView(async () => (await import('./pane/FilesPane')).FilesPane);

/** The icon of the file that a pane shows, or that of the tree. */
const FilePaneIcon = ({ className, iconKey }: { className?: string; iconKey?: string }) =>
  iconKey ? <LateFileIcon path={iconKey} className={className} /> : <Files className={className} />;

function createServices(sdk: PluginSdk): FilesServices {
  // Without retries a failed query shows its error at once, where React Query would by default try
  // three more times first.
  const queries = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  sdk.onDispose(() => queries.clear());
  const registry = new OpenFilesRegistry(sdk);
  connectOpenFiles(sdk, registry);
  return { sdk, queries, registry, gone: createGoneFiles(sdk), reading: registerFileReading(sdk) };
}

const TREE_WIDTH = 280;

export const filesRendererPlugin = definePlugin({
  register(sdk) {
    const services = createServices(sdk);
    // The key on FilesPane makes React mount a new one for another pane id, so no local state
    // passes from pane to pane.
    sdk.extensions.implement(filesPlugin.paneKinds.files, {
      component: (props) => (
        <FilesServicesContext value={services}>
          <FilesPane key={props.pane.id} {...props} />
        </FilesServicesContext>
      ),
      icon: FilePaneIcon,
      canClose: (request) => services.registry.canClose(request),
      unsaved: createUnsavedPanes(sdk),
      gone: services.gone,
      path: filesPanePath,
      // A pane without a file path shows the tree and asks for 280; one with a path gives
      // undefined and so states no width.
      width: (pane) => (filesPanePath(pane) === undefined ? TREE_WIDTH : undefined),
    });
    sdk.extensions.implement(filesPlugin.composerMentions.files, createFileMentionSource(services));
    sdk.extensions.implement(filesPlugin.markdownExtensions['file-links'], createFileLinksExtension(services));
    registerFileResourceActions(services);
    sdk.extensions.implement(filesPlugin.commands.open, () => openTree(sdk));
  },
});
