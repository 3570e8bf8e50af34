/*
 * Provides the tool with which an agent shows an HTML page, the host for the frames, and the
 * method that saves a page as a file. The tool merely answers the agent, since the page is read
 * from the call. Saving first asks the workspaces object about the folder, then tries one name
 * after the other until a file could be created.
 */
import { open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { hostServicesOf, KernelError, type PluginSdk } from '@vorn/kernel';
import { defineTool, noteEdit } from '@vorn/plugin-core/contracts';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import {
  chatPlugin,
  HTML_PAGE_FRAME_PATH,
  HTML_RENDER_DESCRIPTION,
  type HtmlPageSaveInput,
  htmlPagesObject,
  HtmlRenderInput,
  MCP_APP_FRAME_PATH,
  PAGE_FRAME_HOST,
  pageFileName,
} from '../../contracts';
import { frameDocument } from '../../shared/frameDocument';

const MOST_NAMES = 100;

/** The page itself stands in the call, where the chat finds it. */
const htmlRenderTool = defineTool({
  description: HTML_RENDER_DESCRIPTION,
  input: HtmlRenderInput,
  // Outside a chat the agent gets an error as its answer; nothing is thrown.
  run: ({ title }, { chatId }) =>
    chatId
      ? {
          rendered: true,
          title,
          message:
            "The page is shown to the user above your reply. Do not announce or restate it; add only what it doesn't say.",
        }
      : { error: 'Pages can only be shown in a Vorn Zudovuz chat; this call did not come from one.' },
});

const hasCode = (error: unknown, code: string) => error instanceof Error && 'code' in error && error.code === code;

/** Writes a file that does not exist yet, whole or not at all. False when there is one of that name. */
async function writeNewFile(path: string, text: string): Promise<boolean> {
  // 'wx' creates the file or fails if it exists, in one step. Looking first and writing later
  // could overwrite a file made in between.
  const file = await open(path, 'wx').catch((error: unknown) => {
    if (hasCode(error, 'EEXIST')) return undefined;
    throw error;
  });
  if (!file) return false;
  try {
    await file.writeFile(text);
  } catch (error) {
    // Half a page must not stay and occupy the name. With `force` a file already gone is no error,
    // so the error of the writing gets through.
    await rm(path, { force: true });
    throw error;
  } finally {
    await file.close();
  }
  return true;
}

async function savePage(sdk: PluginSdk, { workspaceDirectory, title, html }: HtmlPageSaveInput) {
  const workspaces = sdk.domainObjects.get(workspacesObject);
  // Without a workspaces object there is no answer, and that counts as a refusal.
  const answer = await workspaces?.methods.authorize({ path: workspaceDirectory, rule: 'folder' });
  if (!answer?.allowed) throw new KernelError('PERMISSION_DENIED', "That folder isn't a workspace folder.");
  const folder = answer.path ?? workspaceDirectory;
  const name = pageFileName(title);
  // 'Report' gives 'Report.html', then 'Report 2.html', and at last 'Report 100.html'.
  for (let number = 1; number <= MOST_NAMES; number++) {
    const relativePath = number === 1 ? `${name}.html` : `${name} ${number}.html`;
    if (!(await writeNewFile(join(folder, relativePath), html))) continue;
    noteEdit(sdk, join(folder, relativePath));
    return { relativePath };
  }
  throw new KernelError('BUSINESS', `Too many files named "${name}" already exist.`);
}

/** The agent's HTML pages: the tool that shows them, the frames they run in, and saving them. */
export function provideHtmlPages(sdk: PluginSdk): void {
  sdk.extensions.implement(chatPlugin.tools.html_render, htmlRenderTool);
  sdk.domainObjects.provide(htmlPagesObject, () => ({
    initialState: {},
    methods: { save: (input) => savePage(sdk, input) },
  }));
  const remove = hostServicesOf(sdk).embeddedHosts?.register({
    host: PAGE_FRAME_HOST,
    documents: {
      [MCP_APP_FRAME_PATH]: frameDocument('MCP App'),
      [HTML_PAGE_FRAME_PATH]: frameDocument('HTML page'),
    },
    securityProfiles: {
      [MCP_APP_FRAME_PATH]: 'active-untrusted-content',
      [HTML_PAGE_FRAME_PATH]: 'html-render-content',
    },
  });
  // A host without embedded hosts returns nothing to remove.
  if (remove) sdk.onDispose(remove);
}
