import { APP_HOST } from '@vorn/addresses';
import { becomeSingleInstance, startDesktopShell } from '@vorn/desktop-shell';
import { windowChromeFromTheme } from '@vorn/ui/themes';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { installation } from './installation';
import { prepareUserDataFolder, resolveAppIdentity } from './platform/identity';
import { applyLogLevel, openLogFile, resolveLogLevel, scopedLogger } from './platform/logger';
import { PreferencesStore } from './platform/PreferencesStore';

const logger = scopedLogger('startup');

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

async function start(): Promise<void> {
  const launchArguments = process.argv.slice(2);
  const environment = installation.isPackaged ? 'stable' : 'development';
  const identity = resolveAppIdentity(environment);
  const userDataFolder = prepareUserDataFolder(environment, launchArguments);
  const instance = await becomeSingleInstance(userDataFolder, { arguments: launchArguments, folder: process.cwd() });
  if (!instance) {
    logger.info('Vorn Zudovuz is running already; its window comes to the front.');
    return;
  }

  const preferences = new PreferencesStore(join(userDataFolder, 'preferences.json'), logger.warn);
  applyLogLevel(resolveLogLevel({ env: process.env.VORN_LOG_LEVEL, stored: preferences.getLogLevel() }));
  openLogFile(userDataFolder);
  logSessionBanner();

  // A fault in one feature must not take every window along.
  for (const event of ['uncaughtException', 'unhandledRejection'] as const) {
    process.on(event, (error: unknown) => logger.error('Something failed that nobody expected to fail.', error));
  }

  const testDoorFile = process.env.VORN_TEST_DOOR || undefined;
  const colorScheme = preferences.themeSource ?? 'dark';
  // Chromium starts while the rest of the program loads.
  const starting = startDesktopShell({
    application: {
      id: identity.appBundleId,
      name: identity.productName,
      version: installation.version,
      command: [process.execPath, ...process.execArgv, process.argv[1] ?? ''],
    },
    dataFolder: userDataFolder,
    host: APP_HOST,
    colorScheme,
    background: windowChromeFromTheme('vorn')[colorScheme === 'light' ? 'light' : 'dark'].background,
    hasDeveloperTools: !installation.isPackaged,
    hasTestDoor: testDoorFile !== undefined,
    onError: (message, error) => logger.error(message, error),
  });
  const [shell, { KernelApplication }] = await Promise.all([starting, import('./kernel/KernelApplication')]);
  if (shell.headless) logger.warn('There is no display: the program runs without a visible window.');

  const application = new KernelApplication({
    identity,
    userDataFolder,
    preferences,
    shell,
    instance,
    arguments: launchArguments,
  });
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => void application.end());
  shell.on('browser-lost', (reason) => {
    logger.error(`The browser process ended: ${reason}`);
    void application.end(1);
  });
  try {
    await application.start();
    if (testDoorFile) await writeFile(testDoorFile, (await shell.testDoor) ?? '', { mode: 0o600 });
  } catch (error) {
    logger.error('Vorn Zudovuz failed to start.', error);
    await application.end(1);
  }
}

try {
  await start();
} catch (error) {
  logger.error('Vorn Zudovuz failed to start.', error);
  process.exit(1);
}
