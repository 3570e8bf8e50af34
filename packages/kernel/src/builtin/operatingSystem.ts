/*
 * Defines the domain objects through which plugins reach the desktop, from theme and dialogs to
 * trash and keychain. Each has its home in the main process, names the permission it asks for, and
 * gives every method an input and an output schema. Only the native theme has state to follow; the
 * others use an empty record, so a caller learns what happened from the method's answer alone.
 */
import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { emptyRecord, noValue } from '../definitions/schemas';

export const ThemeSource = z.enum(['system', 'light', 'dark']);
export type ThemeSource = z.infer<typeof ThemeSource>;

export const ChromeColors = z.object({ background: z.string(), foreground: z.string() });
export type ChromeColors = z.infer<typeof ChromeColors>;

/**
 * State holds the chosen source apart from `shouldUseDarkColors`, because 'system' alone does not
 * tell which scheme is in effect. `setChrome` needs the light and the dark pair in the same call;
 * one without the other does not parse.
 */
export const kernelNativeThemeObject = defineDomainObject({
  id: 'kernel/native-theme',
  home: 'main',
  description: 'The OS colour scheme and native window chrome.',
  permission: 'appearance',
  state: z.object({ source: ThemeSource, shouldUseDarkColors: z.boolean() }),
  methods: {
    setSource: defineMethod(z.object({ source: ThemeSource }), noValue),
    setChrome: defineMethod(z.object({ light: ChromeColors, dark: ChromeColors }), noValue),
  },
});

export const FileFilter = z.object({ name: z.string(), extensions: z.array(z.string()) });
export type FileFilter = z.infer<typeof FileFilter>;

/**
 * The base for both file dialogs: `save` takes it as it is and `open` adds `directory` and
 * `multiple`, so a field added here appears in both.
 */
const SaveDialog = z.object({
  title: z.string().optional(),
  defaultPath: z.string().optional(),
  filters: z.array(FileFilter).optional(),
});

/**
 * Cancelling looks different per method: `open` answers an empty list and `save` a null path,
 * while `message` has no such value and still answers an index. `buttons` needs at least one
 * entry, so that there is a button for the index to name.
 */
export const kernelDialogsObject = defineDomainObject({
  id: 'kernel/dialogs',
  home: 'main',
  description: 'Native open, save and message dialogs.',
  permission: 'dialogs',
  state: emptyRecord,
  methods: {
    /** No paths when the dialog was cancelled. */
    open: defineMethod(
      SaveDialog.extend({ directory: z.boolean().optional(), multiple: z.boolean().optional() }),
      z.object({ paths: z.array(z.string()) }),
    ),
    save: defineMethod(SaveDialog, z.object({ path: z.string().nullable() })),
    /** Answers the index of the button pressed. */
    message: defineMethod(
      z.object({
        type: z.enum(['none', 'info', 'warning', 'error', 'question']).optional(),
        message: z.string(),
        detail: z.string().optional(),
        buttons: z.array(z.string()).min(1),
        defaultId: z.int().optional(),
        cancelId: z.int().optional(),
      }),
      z.object({ response: z.int() }),
    ),
  },
});

/**
 * Plugins can put text on the clipboard but have no method here to read it back.
 */
export const kernelClipboardObject = defineDomainObject({
  id: 'kernel/clipboard',
  home: 'main',
  description: 'The system clipboard.',
  permission: 'clipboard',
  state: emptyRecord,
  methods: { writeText: defineMethod(z.object({ text: z.string() }), noValue) },
});

export const kernelOsObject = defineDomainObject({
  id: 'kernel/os',
  home: 'main',
  description: 'Hands URLs, files and logs to the OS.',
  permission: 'os',
  state: emptyRecord,
  methods: {
    /** Answers whether the URL was handed on. */
    openExternal: defineMethod(z.object({ url: z.string() }), z.boolean()),
    showItemInFolder: defineMethod(z.object({ path: z.string() }), noValue),
    showLogs: defineMethod(noValue, z.object({ revealed: z.boolean() })),
    logFilePath: defineMethod(noValue, z.string()),
  },
});

/**
 * Carries `homeCallersOnly` on top of its permission, as the keychain does and the other objects
 * here do not.
 */
export const kernelTrashObject = defineDomainObject({
  id: 'kernel/trash',
  home: 'main',
  description: 'Moves files and folders to the OS trash.',
  permission: 'trash',
  homeCallersOnly: true,
  state: emptyRecord,
  methods: { moveToTrash: defineMethod(z.object({ path: z.string() }), noValue) },
});

/**
 * A call to `show` that succeeds does not yet mean that the notification was delivered; the caller
 * has to look at `delivered`. The badge count may be 0, but a negative or fractional count does
 * not parse.
 */
export const kernelNotificationsObject = defineDomainObject({
  id: 'kernel/notifications',
  home: 'main',
  description: 'OS notifications and the app badge.',
  permission: 'notifications',
  state: emptyRecord,
  methods: {
    show: defineMethod(
      z.object({ title: z.string(), body: z.string().optional(), silent: z.boolean().optional() }),
      z.object({ delivered: z.boolean() }),
    ),
    setBadge: defineMethod(z.object({ count: z.int().min(0) }), noValue),
  },
});

/**
 * Holds no plugin id, so whose key it is must come from who makes the call, not from the payload.
 * `set` extends it with the value, and `get` may answer null.
 */
const Secret = z.object({ key: z.string() });

/** Keys are private to the calling plugin. */
export const kernelKeychainObject = defineDomainObject({
  id: 'kernel/keychain',
  home: 'main',
  description: 'Secrets in the OS keychain.',
  permission: 'keychain',
  homeCallersOnly: true,
  state: emptyRecord,
  methods: {
    get: defineMethod(Secret, z.string().nullable()),
    set: defineMethod(Secret.extend({ value: z.string() }), noValue),
    delete: defineMethod(Secret, noValue),
  },
});
