/*
 * Notifications and dock badges go out over the session's message bus, written as text for
 * command-line tools. A notification is a call that a service has to answer, while the badge is a
 * signal sent with `gdbus`. Both name the application by its `id`, and outside strings pass
 * through `busText` first.
 */
import type { Notifications } from '../DesktopShell';
import { busText, callBus, runTool } from './runTool';
import type { ApplicationIdentity } from './schemeHandler';

const SERVICE = 'org.freedesktop.Notifications';
const PATH = '/org/freedesktop/Notifications';

export class LinuxNotifications implements Notifications {
  constructor(private readonly application: ApplicationIdentity) {}

  /**
   * A failed call becomes `false`, so nobody who asks has to catch anything.
   */
  readonly isSupported = (): Promise<boolean> =>
    callBus(SERVICE, PATH, 'GetServerInformation').then(
      () => true,
      () => false,
    );

  async show({ title, body, silent }: { title: string; body: string; silent: boolean }): Promise<void> {
    const { name, icon = '' } = this.application;
    const texts = { title: busText(title), body: busText(escapeMarkup(body)) };
    const hints = `{"desktop-entry": <${busText(this.application.id)}>, "suppress-sound": <${silent}>}`;
    // The `uint32 0` replaces no earlier notification.
    const who = [busText(name), 'uint32 0', busText(icon)];
    // No actions are offered, and -1 leaves it to the service when the notification goes away.
    await callBus(SERVICE, PATH, 'Notify', ...who, texts.title, texts.body, '@as []', hints, 'int32 -1');
  }

  /** The signal that docks listen for. Nobody answers it, so it only fails without a message bus. */
  async setBadge(count: number): Promise<void> {
    const target = ['--object-path', '/', '--signal', 'com.canonical.Unity.LauncherEntry.Update'];
    // A count of 0 also turns `count-visible` off.
    const properties = `{"count": <int64 ${count}>, "count-visible": <${count > 0}>}`;
    const uri = busText(`application://${this.application.id}.desktop`);
    await runTool('gdbus', ['emit', '--session', ...target, '--', uri, properties]);
  }
}

/** Notification services read the body as markup. */
const escapeMarkup = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
