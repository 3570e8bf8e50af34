import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { messageOf } from '../../errors';
import type { Logger } from '../../logger';
import { type FindProxy, firstAddress, isAmong, withSubdomains } from './proxy';

/** People change the settings while the program runs, but asking for them starts a process. */
const ANSWER_LASTS_MS = 60_000;

const SCHEMA = 'org.gnome.system.proxy';

/** The desktops and sessions in which Chromium follows GNOME's settings. In others it may find some, and follows none. */
const LIKE_GNOME = 'GNOME Unity X-Cinnamon Pantheon Deepin UKUI COSMIC gnome mate deepin ukui'.split(' ');

/** Where a network has its configuration file if nobody names one. */
const USUAL_SCRIPT = 'http://wpad/wpad.dat';

interface SystemProxy {
  http?: string | undefined;
  https?: string | undefined;
  socks?: string | undefined;
  /** Patterns of the hosts that are reached directly, or else of the only ones that are not. */
  excluded?: string[];
  isReversed?: boolean;
  /** The address of the file that decides instead. */
  script?: string | undefined;
}

/** The way that the desktop's settings name, as Chromium reads them. They are first asked for when there is a request. */
export function proxyOfSystem(logger: Pick<Logger, 'info' | 'warn'>): FindProxy {
  let told = '';
  const tell = (level: 'info' | 'warn', sentence: string) => {
    if (sentence !== told) logger[level](sentence);
    told = sentence;
  };

  /** Where each configuration file has led so far. */
  const followed = new Map<string, Promise<FindProxy | undefined>>();

  const ask = async (): Promise<FindProxy | undefined> => {
    const { http, https, socks, excluded = [], isReversed = false, script } = await readSettings();
    if (script) {
      const next = followScript(script);
      // It may be out of reach, and that takes long to learn.
      if (followed.has(script)) void next.then(() => followed.set(script, next));
      else followed.set(script, next);
      return async (server) => (await followed.get(script))?.(server);
    }
    const addresses = [http, https, socks].flatMap((address) => address ?? []);
    if (addresses.length === 0) return undefined;
    tell('info', `Requests to the outside go through ${new URL(addresses[0]!).host}, as the system's settings say.`);
    return async (server) => {
      if (isAmong(excluded, server) !== isReversed) return undefined;
      return (server.protocol === 'https:' ? https : http) ?? socks;
    };
  };

  const followScript = async (address: string): Promise<FindProxy | undefined> => {
    const goDirectly = (error: unknown) => {
      tell('warn', `Requests go directly: the proxy configuration "${address}" can't be used. ${messageOf(error)}`);
      return undefined;
    };
    try {
      const { readProxyScript } = await import('./proxyScript');
      const find = await readProxyScript(address);
      tell('info', `Requests to the outside go as the proxy configuration "${address}" says.`);
      return async (server) => find(server).catch(goDirectly);
    } catch (error) {
      return goDirectly(error);
    }
  };

  let askedAt = -Infinity;
  let answer: Promise<FindProxy | undefined> | undefined;
  return async (server) => {
    if (performance.now() - askedAt > ANSWER_LASTS_MS) {
      askedAt = performance.now();
      answer = ask();
    }
    return (await answer)?.(server);
  };
}

async function readSettings(): Promise<SystemProxy> {
  const { XDG_CURRENT_DESKTOP = '', DESKTOP_SESSION = '' } = process.env;
  const names = [...XDG_CURRENT_DESKTOP.split(':'), DESKTOP_SESSION];
  if (names.includes('KDE')) return readKdeSettings();
  return names.some((name) => LIKE_GNOME.includes(name)) ? readGnomeSettings() : {};
}

async function readGnomeSettings(): Promise<SystemProxy> {
  const asked = promisify(execFile)('gsettings', ['list-recursively', SCHEMA], { timeout: 10_000 });
  const { stdout } = await asked.catch(() => ({ stdout: '' }));
  const valueOf = (key: string) => stdout.split(`${SCHEMA}${key} `)[1]?.split('\n')[0] ?? '';
  const textsOf = (key: string) =>
    [...valueOf(key).matchAll(/'([^']*)'|"([^"]*)"/g)].map(([, one, other]) => one ?? other!);
  const addressOf = (kind: string, scheme: string) => {
    // Some write the whole address there.
    const host = textsOf(`.${kind} host`)[0]?.replaceAll(/^\w+:\/\/|\/$/g, '');
    const port = Number(valueOf(`.${kind} port`));
    return firstAddress(host && `${scheme}://${host}${port ? `:${port}` : ''}`);
  };
  switch (textsOf(' mode')[0]) {
    case 'manual':
      return {
        http: addressOf('http', 'http'),
        https: addressOf('https', 'http'),
        socks: addressOf('socks', 'socks5'),
        excluded: textsOf(' ignore-hosts'),
      };
    case 'auto':
      return { script: textsOf(' autoconfig-url')[0] || USUAL_SCRIPT };
    default:
      return {};
  }
}

async function readKdeSettings(): Promise<SystemProxy> {
  const file = join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'kioslaverc');
  const text = await readFile(file, 'utf8').catch(() => '');
  const section = text.split(/^(?=\[)/m).find((part) => part.startsWith('[Proxy Settings]')) ?? '';
  // Behind a key may stand marks, such as "[$e]".
  const values = new Map(section.split('\n').map((line) => [/^[^=[]*/.exec(line)![0], line.replace(/^[^=]*=/, '')]));
  // Before the port stands a space.
  const addressOf = (key: string) => firstAddress(values.get(key)?.replace(' ', ':'));
  switch (values.get('ProxyType')) {
    case '1':
      return {
        http: addressOf('httpProxy'),
        https: addressOf('httpsProxy'),
        socks: addressOf('socksProxy'),
        excluded: withSubdomains(values.get('NoProxyFor') ?? ''),
        isReversed: /^(true|[1-9]\d*)$/.test(values.get('ReversedException') ?? ''),
      };
    case '2':
      return { script: values.get('Proxy Config Script') };
    case '3':
      return { script: USUAL_SCRIPT };
    default:
      return {};
  }
}
