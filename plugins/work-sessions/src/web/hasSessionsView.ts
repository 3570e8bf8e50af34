import type { PluginSdk } from '@vorn/kernel';
import { workSessionsViewPoint } from '@vorn/plugin-work-sessions/contracts';

/** Whether there is such a view to show. When its plugin has gone, the open session is seen in its place. */
export const hasSessionsView = ({ extensions }: Pick<PluginSdk, 'extensions'>, view: string | null | undefined) =>
  extensions.list(workSessionsViewPoint).some(({ key }) => key === view);
