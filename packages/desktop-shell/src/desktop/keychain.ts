import { chmod, mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

/** Secrets of one service, each under an account's name. */
export interface Keychain {
  /** Where the secrets are: in the system's keychain, or in a file that only this person can read. */
  readonly storage: () => Promise<'system' | 'file'>;
  get(account: string): Promise<string | undefined>;
  set(account: string, secret: string): Promise<void>;
  /** Answers whether there was one. */
  delete(account: string): Promise<boolean>;
}

type SecretStore = Omit<Keychain, 'storage'>;

/** The system's keychain, or the file where no keychain runs. Nothing is loaded or asked before the first use. */
export function createKeychain(options: { service: string; file: string }): Keychain {
  let opened: Promise<{ storage: 'system' | 'file'; store: SecretStore }> | undefined;
  const open = () => (opened ??= openStore(options));
  return {
    storage: async () => (await open()).storage,
    get: async (account) => (await open()).store.get(account),
    set: async (account, secret) => (await open()).store.set(account, secret),
    delete: async (account) => (await open()).store.delete(account),
  };
}

async function openStore({ service, file }: { service: string; file: string }) {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // The library's other store on Linux, the kernel's keyring, forgets everything when the computer restarts.
  const entryOf = (account: string) => new AsyncEntry(service, account, { linux: { store: 'secret-service' } });
  const system: SecretStore = {
    get: async (account) => (await entryOf(account).getPassword()) ?? undefined,
    set: async (account, secret) => entryOf(account).setPassword(secret),
    delete: async (account) => entryOf(account).deletePassword(),
  };
  try {
    // "Not found" is an answer; only a missing keychain fails.
    await system.get('availability');
    return { storage: 'system' as const, store: system };
  } catch {
    return { storage: 'file' as const, store: fileStore(file) };
  }
}

function fileStore(file: string): SecretStore {
  /** Settles when the last change has ended. Never fails: whoever asked for it is told. */
  let queue: Promise<unknown> = Promise.resolve();
  /** Undefined where the file is damaged. */
  const read = async (): Promise<Map<string, string> | undefined> => {
    const text = await readFile(file, 'utf8').catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return '{}';
      throw error;
    });
    try {
      return new Map(Object.entries(JSON.parse(text) as Record<string, string>));
    } catch {
      return undefined;
    }
  };
  const change = <Result>(apply: (secrets: Map<string, string>) => Result): Promise<Result> => {
    const changed = queue.then(async () => {
      const known = await read();
      // Somebody may still read secrets out of it.
      if (!known) await rename(file, `${file}.damaged`);
      const secrets = known ?? new Map<string, string>();
      const result = apply(secrets);
      await mkdir(dirname(file), { recursive: true, mode: 0o700 });
      // On the disk before it takes the old one's place: a computer that goes off must not leave an empty file.
      await writeFile(`${file}.new`, JSON.stringify(Object.fromEntries(secrets)), { mode: 0o600, flush: true });
      // The mode above only counts for a file that was not there.
      await chmod(`${file}.new`, 0o600);
      await rename(`${file}.new`, file);
      return result;
    });
    queue = changed.catch(() => {});
    return changed;
  };
  return {
    get: async (account) => {
      await queue;
      return (await read())?.get(account);
    },
    set: (account, secret) => change((secrets) => void secrets.set(account, secret)),
    delete: (account) => change((secrets) => secrets.delete(account)),
  };
}
