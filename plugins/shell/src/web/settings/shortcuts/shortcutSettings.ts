import { type AddedContribution, kernelCommandPoint, type PluginSdk } from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { settingPoint, settingsSectionPoint, shortcutsPanelPoint } from '@vorn/plugin-shell/contracts';
import { oneForEachDeed } from './commandGroups';

const SHORTCUTS_SECTION = 'vorn.shell/keyboard-shortcuts';

/** The local id of the setting that leads a search to a command's row. */
export const shortcutSettingId = (command: string): string => `shortcut.${command.replace('/', ':')}`;

/** The commands that plugins show in panels of their own. */
export const panelCommandKeys = (panels: readonly { metadata: { commands: readonly string[] } }[]): Set<string> =>
  new Set(panels.flatMap(({ metadata }) => metadata.commands));

type Kernel = Pick<RendererKernel, 'commands' | 'sdkFor'>;
type Command = ReturnType<Kernel['commands']['declared']>[number];

interface AddedSetting {
  metadata: Command['metadata'];
  setting: AddedContribution;
}

/** Lets the settings' search find the shortcuts, each by its command. Answers what ends that. */
export function registerShortcutSettings(kernel: Kernel): () => void {
  const sdk: PluginSdk = kernel.sdkFor('vorn.shell');
  const { extensions, onDispose } = sdk;
  const added = new Map<string, AddedSetting>();

  const wantedCommands = (): Command[] => {
    if (!extensions.list(settingsSectionPoint).some(({ key }) => key === SHORTCUTS_SECTION)) return [];
    const inPanels = panelCommandKeys(extensions.list(shortcutsPanelPoint));
    return oneForEachDeed(
      kernel.commands.declared().filter(({ key, metadata }) => metadata.keybinding !== undefined && !inPanels.has(key)),
    );
  };

  const sync = (wanted = wantedCommands()) => {
    const metadataOf = new Map(wanted.map(({ key, metadata }) => [key, metadata]));
    for (const [key, { metadata, setting }] of added) {
      if (metadataOf.get(key) === metadata) continue;
      added.delete(key);
      void setting.remove();
    }
    for (const { key, metadata } of wanted) {
      if (added.has(key)) continue;
      const { title, category } = metadata;
      const setting = extensions.add(settingPoint, {
        id: shortcutSettingId(key),
        title,
        section: SHORTCUTS_SECTION,
        keywords: ['shortcut', 'keybinding', 'keys', ...(category ? [category] : [])],
        secondary: true,
      });
      added.set(key, { metadata, setting });
    }
  };

  let isPlanned = false;
  let hasStopped = false;
  /** Plugins register their commands one after the other. */
  const planSync = () => {
    if (isPlanned) return;
    isPlanned = true;
    queueMicrotask(() => {
      isPlanned = false;
      if (!hasStopped) sync();
    });
  };
  // A `when` clause that changes its answer is told by its point, so moving the focus costs nothing here.
  const subscriptions = [kernelCommandPoint, shortcutsPanelPoint, settingsSectionPoint].map((point) =>
    extensions.subscribe(point, planSync),
  );
  const stop = () => {
    if (hasStopped) return;
    hasStopped = true;
    for (const unsubscribe of subscriptions) void unsubscribe();
    sync([]);
  };
  onDispose(stop);
  sync();
  return stop;
}
