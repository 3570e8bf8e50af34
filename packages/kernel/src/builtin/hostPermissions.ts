/** What a plugin may ask for in its manifest. Each opens the methods of a domain object, or one of the host's services. */
export const hostPermissions = [
  'windows',
  'appearance',
  'app-menu',
  'dialogs',
  'clipboard',
  'os',
  'trash',
  'notifications',
  'keychain',
  'updater',
  'data-collection',
  'browser-host',
  'embedded-hosts',
  'plugins',
] as const;
export type HostPermission = (typeof hostPermissions)[number];

/** What the kernel itself holds when it calls from the process that is not the object's home. */
export const kernelCallerPermissions: readonly HostPermission[] = ['windows', 'plugins'];
