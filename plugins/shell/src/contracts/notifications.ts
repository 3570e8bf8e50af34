import { defineDomainObject, defineMethod, kernelOsObject, messageOf, noValue, type PluginSdk } from '@vorn/kernel';
import { z } from 'zod';
import { TargetWindow } from './navigation';

/** A button that runs a command in the window that shows it. */
export const ToastAction = z.object({
  label: z.string().min(1),
  command: z.string().min(1),
  input: z.unknown().optional(),
});
export type ToastAction = z.infer<typeof ToastAction>;

export const Toast = z.object({
  level: z.enum(['info', 'success', 'warning', 'error']).default('info'),
  title: z.string().min(1),
  description: z.string().optional(),
  action: ToastAction.optional(),
});
export type Toast = z.infer<typeof Toast>;

const NoticeContent = Toast.extend({
  /** Longer text, such as an error's details, shown folded. */
  detail: z.string().optional(),
});

/** Stays in the left sidebar until it is dismissed or its action has run. */
export const Notice = NoticeContent.extend({ id: z.string(), pluginId: z.string(), createdAt: z.number() });
export type Notice = z.infer<typeof Notice>;

export const notificationsObject = defineDomainObject({
  id: 'vorn.shell/notifications',
  home: 'main',
  description: 'Toasts and in-app notices.',
  state: z.object({ notices: z.record(z.string(), Notice) }),
  lookup: (state, id) => state.notices[id],
  methods: {
    toast: defineMethod(Toast.extend(TargetWindow.shape), noValue),
    /** Answers the notice's whole id, which begins with the plugin's; posting again under an id replaces the notice. */
    post: defineMethod(NoticeContent.extend({ id: z.string().min(1).optional() }), z.string()),
    /** Takes the whole id, or the one that the same plugin gave to `post`. */
    dismiss: defineMethod(z.object({ id: z.string().min(1) }), noValue),
  },
  events: {
    toast: Toast.extend({ windowId: z.string(), pluginId: z.string() }),
  },
});

/** Who writes learns that only the running program has the words. */
export function warnOfUnsavedWords(sdk: ToastSdk, reason: string): void {
  showToast(sdk, {
    level: 'warning',
    title: "What you write isn't being saved",
    description: `${reason} Your words are kept while Vorn is open, and saved as soon as that works again.`,
  });
}

interface ToastSdk {
  logger: Pick<PluginSdk['logger'], 'warn'>;
  domainObjects: Pick<PluginSdk['domainObjects'], 'get'>;
}

/** Shows a toast, also from a window that has no place for toasts of its own. Nothing waits for it or fails with it. */
export function showToast({ logger, domainObjects }: ToastSdk, toast: z.input<typeof Toast>): void {
  const warn = (error?: unknown) => logger.warn([toast.title, toast.description].filter(Boolean).join(': '), error);
  const notifications = domainObjects.get(notificationsObject);
  if (notifications) notifications.methods.toast(toast).catch(warn);
  else warn();
}

/** Says in a toast what did not work, and why. For the place where a failure is caught. */
export const tellFailure =
  (sdk: ToastSdk, title: string, /** For an error that gives no reason. */ fallback = 'Please try again.') =>
  (error: unknown): void =>
    showToast(sdk, { level: 'error', title, description: messageOf(error, fallback) });

/** Does what a click promises, or says in a toast why it could not be done. Answers whether it was. */
export async function runAction(
  sdk: ToastSdk,
  title: string,
  action: () => unknown,
  fallback?: string,
): Promise<boolean> {
  try {
    await action();
    return true;
  } catch (error) {
    tellFailure(sdk, title, fallback)(error);
    return false;
  }
}

export const linkNotOpened = (url: string): z.input<typeof Toast> => ({
  level: 'error',
  title: 'Could not open the link',
  description: url,
});

/** Opens a web page in the person's browser, or says that there is none. */
export async function openLink(sdk: ToastSdk, url: string): Promise<void> {
  const opening = sdk.domainObjects.get(kernelOsObject)?.methods.openExternal({ url });
  if (!(await opening?.catch(() => false))) showToast(sdk, linkNotOpened(url));
}
