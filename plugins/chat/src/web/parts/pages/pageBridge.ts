import type { PageTheme } from './pageTheme';

/** The messages between a page and the window, in the form of JSON-RPC 2.0. */
export const THEME_MESSAGE = 'ui/notifications/host-context-changed';
export const LINK_MESSAGE = 'ui/open-link';
export const SIZE_MESSAGE = 'ui/notifications/size-changed';
/** Somebody followed a link to another place of the page. */
export const PLACE_MESSAGE = 'ui/notifications/place-chosen';
/** The page sends its frame elsewhere. That leads nowhere, but the page is gone. */
export const LEFT_MESSAGE = 'ui/notifications/page-left';

export const THEME_STYLE_ID = 'vorn-html-render-theme';

/** The theme as a rule of CSS. It runs in pages, too, so it uses nothing from outside. */
export function pageThemeRule({ appearance, variables }: PageTheme): string {
  const declarations = Object.entries(variables).flatMap(([name, value]) =>
    /^--[a-z0-9-]+$/.test(name) ? [`${name}:${String(value).replace(/[;{}<>]/g, '')};`] : [],
  );
  return `:root{color-scheme:${appearance === 'light' ? 'light' : 'dark'};${declarations.join('')}}`;
}

interface BridgeOptions {
  styleId: string;
  /** Follows the theme's rule. */
  baseStyles: string;
  messages: { theme: string; link: string; size: string; place: string; left: string };
  themeRule: typeof pageThemeRule;
}

/** Runs in a page before the page's own scripts: it follows the theme, reports the height and asks for links. */
function runBridge({ styleId, baseStyles, messages, themeRule }: BridgeOptions): void {
  const { parent } = window;
  if (parent === window) return;
  const post = (message: object) => parent.postMessage({ jsonrpc: '2.0', ...message }, '*');

  const style = document.getElementById(styleId);
  addEventListener('message', ({ source, data }) => {
    if (source !== parent || data?.jsonrpc !== '2.0' || data.method !== messages.theme || !style) return;
    const variables = data.params?.styles?.variables;
    if (typeof variables !== 'object' || variables === null) return;
    style.textContent = themeRule({ appearance: data.params.theme, variables }) + baseStyles;
  });

  let links = 0;
  document.addEventListener(
    'click',
    (event) => {
      const link = event
        .composedPath()
        .find(
          (node): node is Element => node instanceof Element && node.localName === 'a' && node.hasAttribute('href'),
        );
      if (!link) return;
      const written = link.getAttribute('href') ?? '';
      const address = URL.canParse(written, document.baseURI) ? new URL(written, document.baseURI) : undefined;
      const withoutPlace = (url: string) => url.split('#')[0];
      if (address && withoutPlace(address.href) === withoutPlace(document.URL)) {
        const tell = () => {
          const top = document.querySelector(':target')?.getBoundingClientRect().top;
          post({ method: messages.place, params: { top } });
        };
        if (event.isTrusted) requestAnimationFrame(tell);
        return;
      }
      event.preventDefault();
      // What is written without a host leads to a place that only this frame has.
      const isWebAddress = address && /^https?:$/.test(address.protocol) && address.host !== location.host;
      if (event.isTrusted && isWebAddress) {
        post({ id: `vorn-link-${++links}`, method: messages.link, params: { url: address.href } });
      }
    },
    true,
  );

  let reported = 0;
  const reportHeight = () => {
    const { documentElement: root } = document;
    const isTaller = root.scrollHeight > root.clientHeight;
    const height = Math.ceil(isTaller ? root.scrollHeight : root.getBoundingClientRect().height);
    if (height === reported) return;
    reported = height;
    post({ method: messages.size, params: { height } });
  };
  const observer = new ResizeObserver(reportHeight);
  observer.observe(document.documentElement);
  document.addEventListener('DOMContentLoaded', () => {
    if (document.body) observer.observe(document.body);
    reportHeight();
  });
  addEventListener('load', reportHeight);
  addEventListener('beforeunload', () => post({ method: messages.left, params: {} }));
}

/** The bridge as the text of a script element. */
export function pageBridgeScript(baseStyles: string): string {
  const options = {
    styleId: THEME_STYLE_ID,
    baseStyles,
    messages: {
      theme: THEME_MESSAGE,
      link: LINK_MESSAGE,
      size: SIZE_MESSAGE,
      place: PLACE_MESSAGE,
      left: LEFT_MESSAGE,
    },
  };
  const values = JSON.stringify(options).replaceAll('<', '\\u003c');
  return `(${runBridge.toString()})({...${values},themeRule:${pageThemeRule.toString()}})`;
}
