/*
 * Replaces the link component of chat markdown so that a click on a web address opens it in a pane
 * of the same session. A plain click goes to the pane and falls back to the default browser if
 * that fails; a click with a modifier key goes to the default browser directly. The link component
 * that was there before still does the drawing.
 */
import { type PluginSdk, trackEvent } from '@vorn/kernel';
import type { MarkdownExtensionImplementation } from '@vorn/plugin-chat/contracts';
import { openLink } from '@vorn/plugin-shell/contracts';
import { type MarkdownComponents, type MarkdownExtension, MarkdownLink } from '@vorn/ui';
import type { ComponentProps, ComponentType, MouseEvent } from 'react';
import { isWebUrl } from '../../contracts';
import { openUrlInSession } from '../../shared/openUrlInSession';

type LinkProps = ComponentProps<'a'> & { node?: unknown };

const isMac = () => /Mac|iPhone|iPad/i.test(navigator.platform);

/**
 * The address stands in when a link has no title of its own. The second line names the key for
 * this platform, although the click handler accepts any modifier.
 */
export const webLinkTitle = (target: string, title?: string) =>
  `${title || target}\n${isMac() ? '⌘' : 'Ctrl'}-click to open in your default browser`;

/** Links to web pages open beside the chat that they stand in. */
export function createWebLinksExtension(sdk: PluginSdk): MarkdownExtensionImplementation<MarkdownExtension> {
  const openInDefaultBrowser = (url: string) => void openLink(sdk, url);
  const open = async (workSessionId: string, url: string) => {
    try {
      await openUrlInSession(sdk, workSessionId, url);
      // Reached after the pane has opened, so the fallback below is not counted as an opened tab.
      trackEvent(sdk, 'tab-opened', { source: 'chat-link' });
    } catch {
      openInDefaultBrowser(url);
    }
  };

  return ({ workSessionId }) => {
    // A chat without a session has no panes to open a page in, so its links stay undecorated.
    if (!workSessionId) return undefined;
    const decorate = (components: MarkdownComponents): MarkdownComponents => {
      // Wraps the component set by an earlier decoration, if there is one, so that several
      // extensions can stack.
      const Link = (components.a ?? MarkdownLink) as ComponentType<LinkProps>;
      function WebLink(props: LinkProps) {
        const { href, title, onClick } = props;
        // Links to anything else, such as an anchor or a file, keep their own behaviour.
        if (!href || !isWebUrl(href)) return <Link {...props} />;
        const follow = (event: MouseEvent<HTMLAnchorElement>) => {
          // The link's own handler runs first and can claim the click by preventing its default.
          // Buttons other than the main one are left alone too.
          onClick?.(event);
          if (event.defaultPrevented || event.button !== 0) return;
          // Without this the window itself would follow the link.
          event.preventDefault();
          if (event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) openInDefaultBrowser(href);
          else void open(workSessionId, href);
        };
        return <Link {...props} title={webLinkTitle(href, title)} onClick={follow} />;
      }
      return { ...components, a: WebLink as never };
    };
    return { decorateComponents: decorate };
  };
}
