// Chromium takes longest to start. So this file loads only what that needs, and the rest of the program meanwhile.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { APP_HOST, galleryUrl, mainPageUrl } from '@vorn/addresses';
import {
  becomeSingleInstance,
  findRunningElsewhere,
  launchBrowser,
  type SingleInstance,
  StartProblem,
} from '@vorn/desktop-shell/launch';
import type { FailedVersion } from '@vorn/desktop-shell/updates/trial';
import { nameProcess } from '@vorn/kernel/process';
import { installation } from './installation';
import { CompiledCode } from './platform/CompiledCode';
import { fileProblemOf } from './platform/fileProblem';
import { type AppEnvironment, prepareUserDataFolder, resolveAppIdentity, userDataFolderOf } from './platform/identity';
import { mainWindow } from './platform/mainWindow';
import { collectWasteAtRest } from './platform/memory/collectWasteAtRest';
import { holdYoungSpace, keepYoungSpaceSmall } from './platform/memory/youngSpace';
import { nameSourcesInStacks } from './platform/source-stacks/sourceStacks';

const launchArguments = process.argv.slice(2);

/**
 * Chromium has the machine to itself until its page has drawn its first picture or misses a file, and at most so long. When
 * the rest of the program loads beside its first steps, the window shows 50 ms later.
 */
const BROWSER_LEAD_MS = 300;

async function start(failedUpdate?: FailedVersion): Promise<void> {
  const { node } = process.versions;
  // Some functions are missing there, and the error would name only those.
  if (Number.parseInt(node, 10) < 20) throw new StartProblem(`It needs Node.js 20.20 or newer, and this is ${node}.`);
  if (process.platform === 'win32' && (await wasStartedByInstaller())) return;
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  // Without any, as in containers, shells and other programs drop the letters beyond ASCII that are typed there.
  if (!(LC_ALL || LC_CTYPE || LANG)) process.env.LANG = 'C.UTF-8';
  const environment = installation.isPackaged ? 'stable' : 'development';
  const identity = resolveAppIdentity(environment);
  const { userDataFolder, instance } = await claimDataFolder(environment);
  if (!instance) {
    console.log(`Vorn Zudovuz is running already${whereItRuns(userDataFolder)}`);
    if (process.send) await import('@vorn/desktop-shell/updates/trial').then(({ leaveTrial }) => leaveTrial());
    return;
  }
  const update = await giveWayToNextVersion(instance);
  if (update === 'replaced') process.exit();
  if (update) return start(update);
  const firstPage = launchArguments.includes('--gallery') ? galleryUrl : mainPageUrl(installation.rendererBuild);
  const browser = await launchBrowser({
    dataFolder: userDataFolder,
    host: APP_HOST,
    firstPage,
    firstWindow: { title: identity.productName, ...mainWindow },
    colorScheme: storedColorScheme(userDataFolder),
    // By this name the system finds the program's entry, and shows its windows as its own and not as the browser's.
    browserFlags: [`--class=${identity.appBundleId}`],
  });
  await Promise.race([browser.port.visited, wait(BROWSER_LEAD_MS)]);
  const code = new CompiledCode(join(userDataFolder, 'compiled'));
  // The flags have to be the same each time, and a thread that begins changes them.
  holdYoungSpace();
  const { runProgram } = await code.load(() => import('./runProgram'));
  await runProgram({
    identity,
    userDataFolder,
    instance,
    browser,
    firstPage,
    arguments: launchArguments,
    failedUpdate,
  });
  holdYoungSpace();
  code.keep();
}

/** Who starts it at another display, as over `ssh -X`, would look for its window there. */
function whereItRuns(userDataFolder: string): string {
  const elsewhere = findRunningElsewhere(userDataFolder);
  if (!elsewhere) return '; its window comes to the front.';
  const place = elsewhere.display ? `at the display "${elsewhere.display}"` : 'without a visible window';
  return `, ${place}. To have it here, end it with "kill ${elsewhere.pid}", and start it again.`;
}

/** The data folder, and the right to be the one program that uses it. */
async function claimDataFolder(environment: AppEnvironment) {
  try {
    const userDataFolder = prepareUserDataFolder(environment, launchArguments);
    const call = { arguments: launchArguments, folder: process.cwd() };
    return { userDataFolder, instance: await becomeSingleInstance(userDataFolder, call) };
  } catch (error) {
    const problem = fileProblemOf(error);
    if (!problem) throw error;
    const folder = userDataFolderOf(environment, launchArguments);
    const { commandToOwn, isForeignFolder } = await import('./platform/foreignFolder');
    const wayBack = isForeignFolder(folder)
      ? `To get it back, run this in a terminal:\n\n${commandToOwn(folder)}\n\n`
      : '';
    const advice = `${wayBack}You can choose another one with --user-data-dir=<folder>.`;
    const sentence = `The data folder "${folder}" can't be used. ${problem} ${advice}`;
    throw new StartProblem(sentence, { cause: error });
  }
}

/** A version that was fetched while the program ran last is tried now, before anything of this one shows. */
async function giveWayToNextVersion(instance: SingleInstance) {
  const { programFolder } = installation;
  // These two don't show the program itself, by which the next version would prove that it works.
  const isSpecial = ['--safe-mode', '--gallery'].some((option) => launchArguments.includes(option));
  if (!programFolder || isSpecial || !existsSync(join(programFolder, 'next'))) return undefined;
  const { ProgramFolder, tryNextVersion } = await import('@vorn/desktop-shell/updates/trial');
  return tryNextVersion({ program: new ProgramFolder(programFolder), instance, arguments: launchArguments });
}

/** Read here without the preferences' own code, which takes longer to load than the browser can wait. */
function storedColorScheme(userDataFolder: string): 'system' | 'light' | 'dark' {
  try {
    const text = readFileSync(join(userDataFolder, 'preferences.json'), 'utf8');
    const { themeSource } = JSON.parse(text) as { themeSource?: unknown };
    return themeSource === 'light' || themeSource === 'system' ? themeSource : 'dark';
  } catch {
    return 'dark';
  }
}

/** The Windows installer starts the program only to let it finish its installation. */
async function wasStartedByInstaller(): Promise<boolean> {
  const { handleInstallerEvent, isInstallerEvent } = await import('./platform/installerEvents');
  const [event] = launchArguments;
  if (!isInstallerEvent(event)) return false;
  await handleInstallerEvent(event, {
    executable: process.execPath,
    resourcesFolder: installation.resourcesFolder,
    squirrelName: resolveAppIdentity('stable').squirrelName,
  });
  return true;
}

async function main(): Promise<void> {
  nameProcess('vorn-zudovuz');
  // Node.js warns of a deprecated call only outside of packages, but here they are bundled with the program.
  process.noDeprecation = true;
  nameSourcesInStacks();
  keepYoungSpaceSmall();
  try {
    await start();
    collectWasteAtRest();
  } catch (error) {
    const isExplained = error instanceof StartProblem;
    console.error('Vorn Zudovuz failed to start.', isExplained ? error.message : error);
    // Who starts it from a menu reads nothing that is printed.
    if (isExplained) {
      const { showStartProblem } = await import('./platform/showStartProblem');
      // The reason is printed already.
      await showStartProblem("Vorn can't start", error.message).catch(() => {});
    }
    process.exit(1);
  }
}

void main();
