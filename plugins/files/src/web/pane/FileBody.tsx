/*
 * Chooses what stands below the bar: a message, the opening sign, a viewer loaded on demand or the
 * text editor. The checks run in a fixed order, and the first that fits wins: outside the
 * workspace, error, nothing read yet, a viewer that takes the document, no preview, and last the
 * editor. Viewers come before the editor, so a text file can have a view of its own.
 */
import { EmptyState, Spinner } from '@vorn/ui';
import { FileQuestion, FileWarning } from 'lucide-react';
import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { fileBaseName } from '../../contracts';
import { type FileDocument, isDirty } from '../document/documentState';
import type { FileDocumentController } from '../document/FileDocumentController';
import { FileEditorView } from '../editor/FileEditorView';
import { useOpenFile } from '../useOpenFile';
import type { FileViewPaneProps } from './FileView';
import { type FileViewProps, fileViewers } from './viewers';

const UNSUPPORTED = {
  binary: 'This binary file cannot be previewed.',
  'too-large': 'This file is too large to preview.',
  'preview-deferred': 'Preview support for this file type is not available yet.',
  'invalid-table': 'This file is not a valid Parquet table.',
};

/** Why a file is not shown. */
const Message = ({ icon, title, children }: { icon: ReactNode; title?: string; children: ReactNode }) => (
  <EmptyState role="alert" className="min-h-0 flex-1" icon={icon} title={title} description={children} />
);

/** A view whose code comes when the first such file is shown. */
function LateView({ load, ...props }: FileViewProps & { load: () => Promise<ComponentType<FileViewProps>> }) {
  // Undefined until the load settles, then either the view or the failure. The view is wrapped in
  // an object because a React setter calls a bare function instead of storing it.
  const [loaded, setLoaded] = useState<{ View: ComponentType<FileViewProps> } | { failure: unknown }>();
  useEffect(() => {
    // A load that settles after the view has gone, or after `load` has changed, must not set the
    // state. `load` has to be the same function from render to render, or the effect would start
    // it again.
    let isCurrent = true;
    load().then(
      (View) => isCurrent && setLoaded({ View }),
      (failure: unknown) => isCurrent && setLoaded({ failure }),
    );
    return () => void (isCurrent = false);
  }, [load]);
  if (!loaded) return <Opening />;
  if ('failure' in loaded) {
    return (
      <Message icon={<FileWarning />} title="Could not show the file">
        A part of the program could not be loaded. Close the tab and open the file again.
      </Message>
    );
  }
  return <loaded.View {...props} />;
}

/** Most files are there before anyone could read this. */
const Opening = () => (
  <div
    role="status"
    className="flex min-h-0 flex-1 items-center justify-center gap-2 text-muted-foreground transition-opacity delay-300 starting:opacity-0"
  >
    <Spinner /> Opening file…
  </div>
);

interface FileBodyProps {
  pane: FileViewPaneProps;
  document: FileDocument;
  controller: FileDocumentController;
}

/** The file in the view that fits it, or why there is none. */
export function FileBody({ pane: { workSessionId, pane, target, keyboardRef }, document, controller }: FileBodyProps) {
  const { file, selectedPath, workspaceDirectory } = document;
  const openFile = useOpenFile(workSessionId, workspaceDirectory);

  // Unsaved changes let an outside file through, so that its text stays on screen and is not
  // replaced by this message.
  if (target.isOutside && !document.loading && !isDirty(document)) {
    return (
      <Message icon={<FileQuestion />} title="Could not open the file">
        This file is outside the current workspace.
      </Message>
    );
  }
  if (document.error) {
    return (
      <Message icon={<FileWarning />} title="Could not open the file">
        {document.error}
      </Message>
    );
  }
  // Reached without an error, so a missing file or path means that reading has not finished or has
  // not begun.
  if (!file || !selectedPath || !workspaceDirectory) return <Opening />;
  const viewer = fileViewers.find(({ takes }) => takes(document, selectedPath));
  if (viewer) {
    const { load } = viewer;
    // The key on LateView below is the path, so another file starts with fresh state and cannot
    // show the view or the failure of the one before.
    const shown = { workSessionId, paneId: pane.id, workspaceDirectory, document, controller, openFile, keyboardRef };
    return <LateView key={selectedPath} load={load} relativePath={selectedPath} {...shown} />;
  }
  if (file.kind !== 'text') {
    // A file that is neither text nor `unsupported` and that no viewer takes gets the
    // `preview-deferred` words.
    const reason = file.kind === 'unsupported' ? file.reason : 'preview-deferred';
    return <Message icon={<FileWarning />}>{UNSUPPORTED[reason]}</Message>;
  }
  // Without a revision the text cannot be edited. `textKey` joins the opened path, the editor
  // revision and the reload count, so a reload changes it even if the other two stay the same.
  return (
    <FileEditorView
      key={document.openedPath}
      paneId={pane.id}
      controller={controller}
      name={fileBaseName(selectedPath)}
      editable={Boolean(file.revision)}
      textKey={`${document.openedPath}:${document.editorRevision ?? 'readonly'}:${document.reloadVersion}`}
      revealLine={document.revealLine}
      revealColumn={document.revealColumn}
      revealRequest={target.revealRequest}
      keyboardRef={keyboardRef}
    />
  );
}
