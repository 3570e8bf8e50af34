/*
 * Offers two actions for a file or folder: opening it in an external editor and mentioning it in
 * the chat. Both rely on fileOf to tell whether the target is a single file resource and where it
 * lies. An editor needs a place within the folders of the work session, while a mention makes do
 * with the path. The objects are looked up anew when an action runs, as they may have gone since
 * it was offered.
 */
import { composerObject } from '@vorn/plugin-chat/contracts';
import { runAction } from '@vorn/plugin-shell/contracts';
import {
  fileType,
  lastPathSegment,
  resolveWorkspacePath,
  type ResourceTarget,
  singleResource,
  workSessionFolders,
} from '@vorn/plugin-work-sessions/contracts';
import { documentsObject, ExternalEditorId, filesPlugin } from '../contracts';
import { cachedInstalledEditors, externalEditorLabel, externalEditorsQuery } from './external-editors/openTargets';
import { fileMentionId } from './mentions/fileMentions';
import type { FilesServices } from './services';

/** What can be done with a file or folder, wherever one is shown. */
export function registerFileResourceActions(services: FilesServices): void {
  const { sdk, queries } = services;

  // An empty relative path counts as no place, so 'open-with' is not offered for it, though
  // 'add-to-chat' still can be.
  function fileOf(target: ResourceTarget) {
    const resource = singleResource(target);
    if (resource?.ref.type !== fileType.id || !resource.ref.id) return undefined;
    const path = resource.ref.id;
    const folders = workSessionFolders(sdk, target.workSessionId);
    const place = resolveWorkspacePath(folders, path);
    return { path, folders, isFolder: resource.directory === true, place: place?.relativePath ? place : undefined };
  }

  // The choices below are read from the cache without waiting, so the editors are fetched as soon
  // as there is somebody to ask. Until then the list is empty.
  sdk.domainObjects.track(documentsObject, {
    added: () => void queries.prefetchQuery(externalEditorsQuery(sdk)),
  });
  sdk.extensions.implement(filesPlugin.resourceActions['open-with'], {
    appliesTo: (target) => fileOf(target)?.place !== undefined,
    choices: () => (cachedInstalledEditors(services) ?? []).map((id) => ({ id, title: externalEditorLabel(id) })),
    async run(target, choice) {
      // A choice that is no known editor leaves this undefined, and the action ends without a
      // message.
      const { data: editor } = ExternalEditorId.safeParse(choice);
      const place = fileOf(target)?.place;
      const documents = sdk.domainObjects.get(documentsObject);
      if (!editor || !place || !documents) return;
      await runAction(sdk, `Could not open in ${externalEditorLabel(editor)}`, () =>
        documents.methods.openExternalEditor({ ...place, editor }),
      );
    },
  });

  sdk.extensions.implement(filesPlugin.resourceActions['add-to-chat'], {
    appliesTo: (target) => fileOf(target) !== undefined && sdk.domainObjects.get(composerObject) !== null,
    async run(target) {
      const file = fileOf(target);
      if (!file) return;
      const { path, folders, isFolder } = file;
      const mention = {
        workSessionId: target.workSessionId,
        source: 'vorn.files/files',
        id: fileMentionId(path, folders, isFolder),
        label: lastPathSegment(path),
      };
      await runAction(sdk, 'Could not add to chat', () =>
        sdk.domainObjects.get(composerObject)?.methods.insertMention(mention),
      );
    },
  });
}
