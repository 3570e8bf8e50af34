/*
 * Builds the final document from a page's HTML by inserting styles, metas and, for a frame, the
 * bridge script into its head. Positions are looked up in a masked copy, in which comments,
 * scripts and templates are blanked at equal length, and then used on the original. A saved page
 * gets no bridge, but its policy goes in as a last step, ahead of everything except the doctype.
 */
import { cdnAllowList } from '@vorn/addresses';
import { pageBridgeScript, pageThemeRule, THEME_STYLE_ID } from './pageBridge';
import type { PageTheme } from './pageTheme';

const CDNS = cdnAllowList.join(' ');

/** The policy of a saved page. Shown in the app, a page has the same one from its frame. */
export const htmlPageCsp = (): string =>
  [
    "default-src 'none'",
    `script-src 'unsafe-inline' 'unsafe-eval' 'wasm-unsafe-eval' blob: ${CDNS}`,
    `style-src 'unsafe-inline' ${CDNS}`,
    'img-src data: blob:',
    `font-src data: ${CDNS}`,
    'media-src data: blob:',
    "connect-src 'none'",
    'worker-src blob:',
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');

const BASE_STYLES = [
  ':root{color:var(--foreground);font:14px/1.5 var(--font-sans);-webkit-font-smoothing:antialiased;text-size-adjust:none}',
  'body{margin:0}',
  'code,kbd,pre,samp{font-family:var(--font-mono)}',
  '::placeholder{color:var(--muted-foreground)}',
  ':focus-visible{outline:2px solid var(--ring);outline-offset:-2px}',
].join('');
const INLINE_STYLES = `${BASE_STYLES}:root{background:transparent;scrollbar-width:none}`;
const STANDALONE_STYLES = `${BASE_STYLES}:root{background:var(--background)}body{padding:24px}`;

const TEXT_ELEMENTS = 'script|style|textarea|title|xmp|iframe|noembed|noframes|noscript';
/**
 * The \1 makes an element end only at its own end tag. What is never closed counts as text up to
 * the end of the page.
 */
const NOT_MARKUP = new RegExp(
  `<!--[\\s\\S]*?(?:-->|$)|<(${TEXT_ELEMENTS})\\b[^>]*>[\\s\\S]*?(?:</\\1\\s*>|$)|<plaintext\\b[\\s\\S]*$`,
  'gi',
);

/**
 * The length must stay the same, or places found in the masked text would be wrong in the
 * original.
 */
const blank = (text: string) => ' '.repeat(text.length);

/** Templates can hold each other. */
function blankTemplates(html: string): string {
  let result = '';
  let end = 0;
  let depth = 0;
  for (const { 0: tag, index } of html.matchAll(/<\/?template\b[^>]*>/gi)) {
    const isEnd = tag.startsWith('</');
    // A stray end tag opens nothing; it is copied along with the next piece of text.
    if (depth === 0 && isEnd) continue;
    const text = html.slice(end, index);
    result += (depth > 0 ? blank(text) : text) + blank(tag);
    end = index + tag.length;
    // With one template inside another the depth goes 1, 2, 1, 0, so a head after the inner end
    // tag is still blanked.
    depth += isEnd ? -1 : 1;
  }
  const rest = html.slice(end);
  return result + (depth > 0 ? blank(rest) : rest);
}

/** The same text with blanks for all that only looks like markup. */
const maskText = (html: string): string => blankTemplates(html.replace(NOT_MARKUP, blank));

/**
 * Slicing keeps a '$&' in the text as written, which a string replacement would expand.
 */
const insertAt = (html: string, place: number, text: string) => html.slice(0, place) + text + html.slice(place);
const endOf = (match: RegExpExecArray | null) => match && match.index + match[0].length;
const doctypeEnd = (masked: string) => endOf(/^\s*<!doctype[^>]*>/i.exec(masked));

function insertIntoHead(html: string, masked: string, content: string): string {
  // The lookahead keeps '<header>' from passing for a head.
  const headStart = endOf(/<head(?=[\s>/])[^>]*>/i.exec(masked));
  if (headStart !== null) return insertAt(html, headStart, content);
  const head = `<head>${content}</head>`;
  // Without a head, a new one goes after the html tag, else after the doctype, else in front of
  // everything with a doctype of its own.
  const place = endOf(/<html(?=[\s>/])[^>]*>/i.exec(masked)) ?? doctypeEnd(masked);
  return place === null ? `<!doctype html>${head}${html}` : insertAt(html, place, head);
}

/** A page of the agent in the window's look: for a frame of the app, or as a file that needs nothing of it. */
export function buildHtmlPageDocument(
  html: string,
  theme: PageTheme,
  { standalone = false, fontFace = '' } = {},
): string {
  const masked = maskText(html);
  const metas = masked.match(/<meta\b[^>]*>/gi) ?? [];
  const hasCharset = /<meta\b[^>]*\bcharset\s*=/i.test(masked.slice(0, 4096));
  const hasViewport = metas.some((meta) => /\bname\s*=\s*["']?viewport\b/i.test(meta));
  const styles = pageThemeRule(theme) + (standalone ? STANDALONE_STYLES : INLINE_STYLES);
  const content = [
    !standalone && !hasCharset && '<meta charset="utf-8">',
    !hasViewport && '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<style id="${THEME_STYLE_ID}">${styles}</style>`,
    fontFace && `<style>${fontFace}</style>`,
    !standalone && `<script>${pageBridgeScript(INLINE_STYLES)}</script>`,
  ];
  const page = insertIntoHead(html, masked, content.filter(Boolean).join(''));
  if (!standalone) return page;
  // Before everything that the page itself loads.
  const policy = `<meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${htmlPageCsp()}">`;
  // Masked anew, since the insertion may have added a doctype and moved the text. A page without
  // one gets the policy at 0.
  return insertAt(page, doctypeEnd(maskText(page)) ?? 0, policy);
}
