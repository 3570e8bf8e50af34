import { cdnAllowList } from '@vorn/addresses';
import { defineDomainObject, defineMethod, emptyRecord } from '@vorn/kernel';
import { toolPermissionName } from '@vorn/plugin-core/contracts';
import { z } from 'zod';

/** The host and the documents of the frames in which the agent's pages and MCP Apps run. */
export const PAGE_FRAME_HOST = 'mcp-app';
export const HTML_PAGE_FRAME_PATH = '/html-render.html';
export const MCP_APP_FRAME_PATH = '/widget-host.html';

/** The frame says that it is ready, and gets the page's `html` in answer. */
export const FRAME_READY_MESSAGE = 'mcp-app-shell/ready';
export const FRAME_HTML_MESSAGE = 'mcp-app-shell/html';

export const HTML_RENDER_TOOL_KEY = 'vorn.chat/html_render';
/** The tool's name under an earlier plugin: transcripts of that time still hold it. */
export const LEGACY_HTML_RENDER_TOOL = 'zudovuz_vorn_ui_html_render';
const HTML_RENDER_TOOL = toolPermissionName(HTML_RENDER_TOOL_KEY);

const MIN_FRAME_HEIGHT = 80;
export const MAX_FRAME_HEIGHT = 2000;
export const MAX_PAGE_LENGTH = 512_000;

export const HtmlRenderInput = z.object({
  html: z.string().min(1).max(MAX_PAGE_LENGTH).describe('A complete, self-contained HTML document.'),
  title: z.string().trim().min(1).max(200).describe('Short name for the page, used as its accessible label.'),
  height: z
    .int()
    .min(MIN_FRAME_HEIGHT)
    .max(MAX_FRAME_HEIGHT)
    .optional()
    .describe(
      `Maximum frame height in CSS pixels, ${MIN_FRAME_HEIGHT}-${MAX_FRAME_HEIGHT}. The frame grows to fit the page up to this height; taller content scrolls inside it. Defaults to ${MAX_FRAME_HEIGHT}.`,
    ),
});
export type HtmlRenderInput = z.infer<typeof HtmlRenderInput>;

const THEME_VARIABLES =
  '--background, --foreground, --muted, --muted-foreground, --card, --card-foreground, --popover, --popover-foreground, --secondary, --secondary-foreground, --border, --input, --ring, --primary, --primary-foreground, --accent, --accent-foreground, --destructive, --success, --warning, --info';

/** What the agent reads about the tool. */
export const HTML_RENDER_DESCRIPTION = [
  "Show a finished HTML page (chart, data table, collage, mockup, or a custom diagram Mermaid can't express) inline in this chat, above your final text reply; call it right before writing that reply.",
  "The reader already sees the page, so the reply should not announce it, say where it is, or restate it: add only what the page doesn't say.",
  `The frame fits the page's height, up to ${MAX_FRAME_HEIGHT}px or the given height; taller content scrolls inside it.`,
  `Write one self-contained document with inline <style> and <script>. Scripts may also load from ${cdnAllowList.join(', ')}; nothing else on the network is reachable, so embed all data in the page. Images must be inline data: URLs.`,
  "The frame is borderless on the chat's own background, as wide as the reply column, and its left edge lines up with your reply text. Leave html, body, and the outermost element with no background color: the page is part of your reply. Use a fluid width with no horizontal padding on the outermost element, and no outer card, border, or banner title. If a box needs its own background (a mock of a specific screen, a panel that must stand apart), give it at least 16px of padding on every side and var(--radius) corners. Give charts fixed pixel heights rather than heights that scale with width. Let content set the page's height. Avoid viewport-based heights such as 100vh or height:100% on html or body; the frame grows to fit the page. Clicking a link asks the user to open it in their browser.",
  "Vorn injects the app theme as CSS custom properties on :root, and they follow the user's theme and light/dark mode live:",
  `${THEME_VARIABLES},`,
  '--chart-1 … --chart-6 (categorical series for charts), --radius, --font-sans, --font-mono.',
  "The base stylesheet sets html color and font from these, body margin to 0, a transparent background, and hides the page's scrollbar; your own CSS overrides it.",
].join(' ');

/** Stands in the system text of the prompts that windows send. The page tool is named only where there is one. */
export const visualsGuidance = ({ hasPages }: { hasPages: boolean }): string =>
  hasPages ? `${DIAGRAMS_GUIDANCE}\n${PAGES_GUIDANCE}` : DIAGRAMS_GUIDANCE;

const DIAGRAMS_GUIDANCE = [
  '## Showing visuals',
  'For flowcharts and sequence, class, state, ER, Gantt, git, and other diagrams Mermaid can express, write a ```mermaid code block in your reply; Vorn renders it as a diagram.',
].join('\n');

const PAGES_GUIDANCE = `When a chart, data table, image collage, mockup, or interactive view would say more than prose, build a self-contained HTML page and publish it with \`${HTML_RENDER_TOOL}\` before your final reply. The reader sees the page above that reply, so don't announce or restate it; add only what it doesn't say.`;

export function isHtmlRenderTool(toolName: string): boolean {
  return toolName === HTML_RENDER_TOOL || toolName === LEGACY_HTML_RENDER_TOOL;
}

export function parseHtmlRenderInput(callArguments: unknown): HtmlRenderInput | undefined {
  return HtmlRenderInput.safeParse(callArguments).data;
}

export function clampFrameHeight(height: number): number {
  return Math.min(MAX_FRAME_HEIGHT, Math.max(MIN_FRAME_HEIGHT, Math.round(height)));
}

export const HtmlPageSaveInput = z.object({
  /** A folder of a workspace. */
  workspaceDirectory: z.string().min(1).max(32_768),
  title: z.string().trim().min(1).max(200),
  /** Longer than a tool's page may be: the theme and the base stylesheet are saved with it. */
  html: z.string().min(1).max(528_384),
});
export type HtmlPageSaveInput = z.infer<typeof HtmlPageSaveInput>;

export const htmlPagesObject = defineDomainObject({
  id: 'vorn.chat/html-pages',
  home: 'main',
  description: "Saves the agent's HTML pages into a workspace folder.",
  state: emptyRecord,
  methods: {
    save: defineMethod(HtmlPageSaveInput, z.object({ relativePath: z.string().min(1) })),
  },
});

/** With its number and its ending a name stays below the 255 bytes that file systems take. */
const MOST_NAME_BYTES = 240;

const bytesOf = (character: string) => {
  const code = character.codePointAt(0) ?? 0;
  return code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4;
};

/** Cuts between characters. */
function cutName(name: string): string {
  let kept = '';
  let bytes = 0;
  for (const character of name) {
    bytes += bytesOf(character);
    if (bytes > MOST_NAME_BYTES || kept.length + character.length > 120) break;
    kept += character;
  }
  return kept;
}

/** A file name without its ending, made of a page's title, that every platform accepts. */
export function pageFileName(title: string): string {
  const words = title
    .replace(/[\\/:*?"<>|\p{Cc}]+/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^\.+/, '');
  const name = cutName(words)
    .trim()
    .replace(/[. ]+$/, '');
  // Windows keeps these names for devices, whatever ending follows.
  return (name || 'Page').replace(/^(con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i, '$1 page');
}
