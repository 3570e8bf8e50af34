import type { kernelAppObject } from '../../builtin/app';
import type { kernelPluginsObject, PluginIssue } from '../../builtin/plugins';
import type { kernelServicesObject } from '../../builtin/services';
import type { StateOf } from '../../domain-objects/types';
import type { Platform } from '../../keys/platform';

/** Why a window has nothing of a plugin to show. */
export type RecoveryReason = 'no-root' | 'crashed' | 'missing-view';
export type RecoverySituation = 'healthy' | 'problems' | 'safe-mode' | 'crashed' | 'missing-view';

/** The main process's states, each while it is known. */
export interface RecoveryFacts {
  reason: RecoveryReason;
  app: StateOf<typeof kernelAppObject> | undefined;
  plugins: StateOf<typeof kernelPluginsObject> | undefined;
  services: StateOf<typeof kernelServicesObject> | undefined;
  /** What went wrong in this window. */
  windowIssues: readonly PluginIssue[];
}

export interface RecoveryReport {
  situation: RecoverySituation;
  title: string;
  description: string;
  /** What runs and what does not, a line each. */
  status: string[];
  problems: string[];
  hasPluginsTurnedOff: boolean;
}

export const platformNames: Readonly<Record<Platform, string>> = { mac: 'macOS', windows: 'Windows', linux: 'Linux' };

export const recoveryTexts: Readonly<Record<RecoverySituation, { title: string; description: string }>> = {
  healthy: {
    title: 'Vorn Zudovuz is running',
    description: "The kernel and its plugins started, but none of them provides the app's interface.",
  },
  problems: {
    title: 'Vorn Zudovuz started with problems',
    description:
      "Some plugins couldn't start, and none of the ones that did provides the app's interface. Restart, or restart in safe mode to start without plugins.",
  },
  'safe-mode': {
    title: 'Vorn Zudovuz is running in safe mode',
    description: 'Plugins are turned off so you can recover from a problem. Restart normally to turn them back on.',
  },
  crashed: {
    title: 'This window stopped working',
    description: 'Sessions and agents go on in the background. Reload the window to continue.',
  },
  'missing-view': {
    title: "This window's content isn't available",
    description: "The plugin that provides it isn't running.",
  },
};

const NOTHING_INSTALLED = "The kernel started, but no plugins are installed yet, so there's no interface to show.";

const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`;

export function recoveryReport({ reason, app, plugins, services, windowIssues }: RecoveryFacts): RecoveryReport {
  const known = plugins?.plugins ?? {};
  const problems = distinctErrors([...(plugins?.issues ?? []), ...windowIssues]);
  const started = Object.values(known).filter(({ state }) => state === 'active');
  const turnedOff = (plugins?.disabled ?? []).map((id) => known[id]?.displayName ?? id);
  const running = Object.values(services?.services ?? {}).filter(({ status }) => status === 'ready').length;
  const situation = situationOf(reason, app?.safeMode === true, problems.length > 0);
  const named = (count: number, what: string, names: string[]) =>
    `${counted(count, 'plugin')} ${what}: ${names.join(', ')}`;

  return {
    situation,
    ...recoveryTexts[situation],
    ...(situation === 'healthy' && started.length === 0 && { description: NOTHING_INSTALLED }),
    status: [
      ...(app ? [`Kernel ${app.version} on ${platformNames[app.platform]}`] : []),
      ...(started.length > 0
        ? [
            named(
              started.length,
              'started',
              started.map((plugin) => plugin.displayName),
            ),
          ]
        : []),
      ...(running > 0 ? [`${counted(running, 'service')} running`] : []),
      ...(turnedOff.length > 0 ? [named(turnedOff.length, 'turned off', turnedOff)] : []),
    ],
    problems: problems.map(({ pluginId, message }) => (pluginId ? `${pluginId}: ${message}` : message)),
    hasPluginsTurnedOff: turnedOff.length > 0,
  };
}

function situationOf(reason: RecoveryReason, isSafeMode: boolean, hasProblems: boolean): RecoverySituation {
  if (reason !== 'no-root') return reason;
  if (isSafeMode) return 'safe-mode';
  return hasProblems ? 'problems' : 'healthy';
}

/** Both processes find the same faults in the same manifests. Each keeps its first place. */
function distinctErrors(issues: readonly PluginIssue[]): PluginIssue[] {
  const errors = issues.filter(({ severity }) => severity === 'error');
  const identityOf = ({ pluginId, code, message }: PluginIssue) => JSON.stringify([pluginId, code, message]);
  return [...new Map(errors.map((issue) => [identityOf(issue), issue])).values()];
}
