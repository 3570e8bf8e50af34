import type { FramePlace } from '../windows/WindowFrames';
import { isEmptyPage } from './GuestBrowser';
import type { GuestQuestions } from './GuestQuestions';
import type { OpenPage } from './openGuestPage';
import { type SignIns, withoutSignIn } from './SignIns';

/** A form that goes to a new window does so right after it was read. */
const FORM_MS = 1000;

/** Brings a guest from page to page. The page that is left may ask the person first. */
export class GuestNavigation {
  /** The form that was read last, which may be on its way to a new window. */
  #form: { place: FramePlace; url: string; readAt: number } | undefined;

  constructor(
    private readonly questions: GuestQuestions,
    private readonly signIns: SignIns,
  ) {}

  async load({ session, requests }: OpenPage, address: string): Promise<void> {
    const url = this.signIns.take(address);
    await this.questions.leave(session, requests, withoutSignIn(url), () => session.send('Page.navigate', { url }));
  }

  /** Through the history. */
  async step({ session, requests }: OpenPage, by: -1 | 1): Promise<void> {
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
    const entry = entries[currentIndex + by];
    // The empty page that a guest begins with may still be the first.
    if (!entry || isEmptyPage(entry.url)) return;
    const go = () => session.send('Page.navigateToHistoryEntry', { entryId: entry.id });
    await this.questions.leave(session, requests, entry.url, go);
  }

  async reload({ session, requests }: OpenPage, url: string, ignoreCache: boolean): Promise<void> {
    await this.questions.leave(session, requests, url, () => session.send('Page.reload', { ignoreCache }));
  }

  noteForm(place: FramePlace, url: string) {
    this.#form = { place, url, readAt: Date.now() };
  }

  /** Shows here what was to open in a window of its own. */
  async loadInstead({ session, frames }: OpenPage, url: string): Promise<void> {
    if (!/^https?:/i.test(url)) return;
    const form = this.#form;
    this.#form = undefined;
    const isSent = form?.url === url && Date.now() - form.readAt < FORM_MS;
    if (isSent) await frames.evaluateIn(form.place, 'guestHandle.sendForm()');
    else await session.send('Page.navigate', { url });
  }
}
