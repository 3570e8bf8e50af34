import { runTool } from './runTool';

const DARK = 1;

/** What the person chose for the whole desktop; light where the desktop does not say. */
export async function isSystemDark(): Promise<boolean> {
  const portal = ['--dest', 'org.freedesktop.portal.Desktop', '--object-path', '/org/freedesktop/portal/desktop'];
  const read = ['--method', 'org.freedesktop.portal.Settings.Read', 'org.freedesktop.appearance', 'color-scheme'];
  // The answer looks like `(<<uint32 1>>,)`.
  const answer = await runTool('gdbus', ['call', '--session', '--timeout', '2', ...portal, ...read]).catch(() => '');
  return Number(/uint32 (\d)/.exec(answer)?.[1]) === DARK;
}
