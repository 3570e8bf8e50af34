/*
 * Passes notifications and badge counts on to the shell, and turns its refusals into a `Delivery`
 * with a reason, so that callers can read the outcome as a value.
 */
import type { DesktopShell } from '@vorn/desktop-shell';

interface NotificationRequest {
  title: string;
  message: string;
  silent?: boolean;
}

export type Delivery = { delivered: true } | { delivered: false; reason: string };

/** Notifications of the system and the number on the program's icon. */
export class ZudovuzNotifications {
  readonly #notifications: DesktopShell['notifications'];

  constructor(notifications: DesktopShell['notifications']) {
    this.#notifications = notifications;
  }

  async show({ title, message, silent = false }: NotificationRequest): Promise<Delivery> {
    // Asked anew at each call, as no answer is kept.
    if (!(await this.#notifications.isSupported())) {
      return { delivered: false, reason: 'OS notifications are not supported on this system.' };
    }
    // The shell's own error is dropped here: the caller gets only the fixed sentence.
    return this.#notifications.show({ title, body: message, silent }).then(
      () => ({ delivered: true }),
      () => ({ delivered: false, reason: 'The OS notification could not be shown.' }),
    );
  }

  /**
   * The count goes on unchecked, zero included, and any failure gets the same reason.
   */
  setBadge(count: number): Promise<Delivery> {
    return this.#notifications.setBadge(count).then(
      () => ({ delivered: true }),
      () => ({ delivered: false, reason: 'Badge counts are not supported on this platform.' }),
    );
  }
}
