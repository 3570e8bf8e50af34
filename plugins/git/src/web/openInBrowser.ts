import { kernelOsObject, type PluginSdk } from '@vorn/kernel';

/** Whether the system's browser took the address. */
export async function openInBrowser(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  url: string,
): Promise<boolean> {
  const opened = domainObjects.get(kernelOsObject)?.methods.openExternal({ url });
  return (await opened?.catch(() => false)) === true;
}
