import { describeTarget, limitGuest, watchGuest } from '#page';
import { pressedKey } from '@vorn/kernel/keys';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { GuestRules } from '../DesktopShell';
import type { GuestReport } from '../scripts/reports';
import { scriptOf } from '../scripts/scriptOf';
import { type FramePlace, WindowFrames } from '../windows/WindowFrames';
import type { GuestBrowser, GuestTarget } from './GuestBrowser';
import { GuestInput } from './GuestInput';
import { GuestRequests } from './GuestRequests';
import type { SignIns } from './SignIns';

/** What stands for a page of the browser. It is opened anew when the browser has ended. */
export interface OpenPage {
  target: GuestTarget;
  session: DevToolsSession;
  frames: WindowFrames<GuestReport>;
  input: GuestInput;
  requests: GuestRequests;
}

export interface PageSurroundings {
  browser: GuestBrowser;
  signIns: SignIns;
  rules(): GuestRules | undefined;
  colorScheme(): 'light' | 'dark' | undefined;
}

interface GuestPageOptions {
  /** Of the window, as it is now. */
  pixelRatio: number;
  zoomFactor(): number;
  /** Why the page fails, if it does. */
  onFailure(reason: string): void;
  /** Whether a form that was sent already may be sent again. */
  mayRepeat(): Promise<boolean>;
  /** The page, or the person in it, wants to open another page. */
  onWindow(url: string): void;
  onFileChooser(session: DevToolsSession, chooser: Protocol.Page.FileChooserOpenedEvent): void;
  /** What the page tells of itself. */
  onReport(report: GuestReport, place: FramePlace): Promise<unknown>;
}

/** Opens an empty page for a guest. It waits for the debugger, so that all can be prepared before it loads anything. */
export async function openGuestPage(
  { browser, signIns, rules, colorScheme }: PageSurroundings,
  { pixelRatio, zoomFactor, onFailure, mayRepeat, onWindow, onFileChooser, onReport }: GuestPageOptions,
): Promise<OpenPage> {
  const target = await browser.openPage(pixelRatio);
  const { session, targetId, pipe, scale } = target;
  const requests = new GuestRequests({
    rules,
    signIns,
    mainFrameId: targetId,
    async shownUrl() {
      const [{ entries, currentIndex }, { targetInfo }] = await Promise.all([
        session.send('Page.getNavigationHistory'),
        session.send('Target.getTargetInfo'),
      ]);
      // On the way through the history that one names the next page already; on the way to an address the other does.
      return entries[currentIndex]?.url === targetInfo.url ? targetInfo.url : undefined;
    },
    failed: onFailure,
    mayRepeat,
  });
  const frames = new WindowFrames<GuestReport>(pipe, session, targetId, {
    watch: () => scriptOf(watchGuest, describeTarget, pressedKey),
    limit: scriptOf(limitGuest),
    prepareSession: (frameSession) => {
      frameSession.on('Page.windowOpen', ({ url }) => onWindow(url));
      // A link that is pressed with the middle button, Ctrl or Shift.
      frameSession.on('Page.frameRequestedNavigation', ({ url, disposition }) => {
        if (disposition === 'newTab' || disposition === 'newWindow') onWindow(url);
      });
      frameSession.on('Page.fileChooserOpened', (chooser) => onFileChooser(frameSession, chooser));
      return Promise.all([
        requests.watch(frameSession),
        frameSession.send('Page.setInterceptFileChooserDialog', { enabled: true }),
        // For pages that ask for a passkey though there is none. Nobody would see the question, and they would take no more input.
        frameSession.send('WebAuthn.enable', { enableUI: false }),
      ]);
    },
    onReport,
  });
  frames.setColorScheme(colorScheme());
  const input = new GuestInput(session, () => scale * zoomFactor());
  return { target, session, frames, input, requests };
}
