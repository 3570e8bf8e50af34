import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { startDesktopShell } from '@vorn/desktop-shell';
import type { LaunchedBrowser, SingleInstance } from '@vorn/desktop-shell/launch';
import type { FailedVersion } from '@vorn/desktop-shell/updates/trial';
import { windowChromeFromTheme } from '@vorn/ui/themes';
import { installation } from './installation';
import { KernelApplication } from './kernel/KernelApplication';
import { EarlyNotices } from './kernel/EarlyNotices';
import type { AppIdentity } from './platform/identity';
import { CrashReporter } from './platform/crash-reports/CrashReporter';
import { applyLogLevel, openLogFile, resolveLogLevel, scopedLogger } from './platform/logger';
import { PreferencesStore } from './platform/stores/PreferencesStore';
import { readStoreFile } from './platform/stores/storeFiles';

interface ProgramStart {
  identity: AppIdentity;
  userDataFolder: string;
  instance: SingleInstance;
  browser: LaunchedBrowser;
  /** What the main window shows. */
  firstPage: string;
  arguments: string[];
  /** The version that was tried just before, and could not start. */
  failedUpdate: FailedVersion | undefined;
}

const logger = scopedLogger('startup');

/** A browser that ends sooner would do so again and again. */
const BROWSER_TRIAL_S = 10;

/** How long the browser may take to end after its last window has. */
const BROWSER_END_MS = 5000;

function logSessionBanner(): void {
  const { version, isPackaged } = installation;
  const line = '='.repeat(100);
  const facts = [
    `version=${version}`,
    `packaged=${isPackaged}`,
    'track=stable',
    `platform=${process.platform}`,
    `arch=${process.arch}`,
    `pid=${process.pid}`,
  ];
  scopedLogger('app').info(`New application session started\n${line}\n${facts.join(' | ')}\n${line}`);
}

/** An update of the system changes what the program runs on, and perhaps what worked the day before. */
async function logRuntime(browser: LaunchedBrowser): Promise<void> {
  const chromium = await browser.process.version().catch(() => 'without an answer');
  logger.info(`Node.js ${process.versions.node}, Chromium ${chromium}`);
}

/** Whatever git starts, such as a hook, is told by these to work in one repository, and so would every folder here. */
const ONE_REPOSITORY = [
  'GIT_DIR',
  'GIT_WORK_TREE',
  'GIT_COMMON_DIR',
  'GIT_INDEX_FILE',
  'GIT_OBJECT_DIRECTORY',
  'GIT_ALTERNATE_OBJECT_DIRECTORIES',
  'GIT_PREFIX',
];

/** Everything that follows once the browser is on its way. Settles when the main window shows. */
export async function runProgram(start: ProgramStart): Promise<void> {
  const { identity, userDataFolder, browser } = start;
  for (const name of ONE_REPOSITORY) delete process.env[name];
  openLogFile(userDataFolder);
  const notices = new EarlyNotices();
  const preferences = new PreferencesStore(join(userDataFolder, 'preferences.json'), notices.warnOfStore);
  applyLogLevel(resolveLogLevel({ env: process.env.VORN_LOG_LEVEL, stored: preferences.getLogLevel() }));
  logSessionBanner();
  // Whoever started the program may stop reading what it prints. Told of as a fault, that would cause the next one.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  const { version, isPackaged, crashReportUrl: url } = installation;
  const crashReports = new CrashReporter({ url, version, isPackaged, preferences, logger });
  // A fault in one feature must not take every window along.
  for (const event of ['uncaughtException', 'unhandledRejection'] as const) {
    process.on(event, (error: unknown) => {
      logger.error('Something failed that nobody expected to fail.', error);
      crashReports.report(error);
    });
  }

  const testDoorFile = process.env.VORN_TEST_DOOR || undefined;
  const colorScheme = preferences.themeSource ?? 'dark';
  const shell = startDesktopShell(browser, {
    application: {
      id: identity.appBundleId,
      name: identity.productName,
      version: installation.version,
      icon: join(installation.rendererRoot, 'icon.svg'),
      command: installation.command,
      isInMenu: installation.isPackaged,
    },
    colorScheme,
    background: windowChromeFromTheme('vorn')[colorScheme === 'light' ? 'light' : 'dark'].background,
    hasDeveloperTools: !installation.isPackaged,
    hasTestDoor: testDoorFile !== undefined,
    ...(testDoorFile && {
      onGuestDoor: (address) => void writeFile(`${testDoorFile}-guests`, address, { mode: 0o600 }),
    }),
    onError: (message, error) => logger.error(message, error),
    readStore: (file) => readStoreFile(file, notices.warnOfStore),
  });
  void logRuntime(browser);
  if (shell.headless) logger.warn('There is no display: the program runs without a visible window.');

  const application = new KernelApplication({ ...start, preferences, notices, crashReports, shell });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void application.end());
  shell.on('browser-lost', (reason) => {
    // Who logs out ends both at once.
    if (application.isQuitting) return;
    logger.error(`The browser process ended: ${reason}`);
    crashReports.report(new Error(`The browser process ended: ${reason}`));
    // The windows open again with a new browser, unless this one never got anywhere.
    if (process.uptime() > BROWSER_TRIAL_S) void application.relaunch();
    else void application.end(1);
  });
  try {
    await application.start();
    void crashReports
      .start(application.reportableSteps)
      .catch((error: unknown) => logger.warn('Crash reports rest.', error));
    if (testDoorFile) await writeFile(testDoorFile, (await shell.testDoor) ?? '', { mode: 0o600 });
  } catch (error) {
    // Whoever ends the program while it starts takes its window away from it.
    if (application.isQuitting) return;
    const exit = await Promise.race([browser.process.exited, wait(BROWSER_END_MS, undefined)]);
    if (exit?.isRegular) {
      logger.info('The window was closed before it was ready.');
      return application.end();
    }
    logger.error('Vorn Zudovuz failed to start.', error);
    crashReports.report(error);
    await application.end(1);
  }
}
