/*
 * Finds out which process serves a local endpoint by asking the operating system, not the process
 * itself. Linux and macOS are asked about an open socket connection, Windows about an opened named
 * pipe; the process number found there then leads to the path of the executable. The native calls
 * go through koffi, which is loaded once and shared. Failures on the way end as undefined or as an
 * identity without a path, so callers need not catch them.
 */
import { readlink } from 'node:fs/promises';
import { connect } from 'node:net';
import type { PeerIdentity } from './evaluateDaemonPeer';

type Koffi = (typeof import('koffi'))['default'];

const CONNECT_TIMEOUT_MS = 2_000;

/**
 * Holds the promise, not the result, so that calls at the same time share one load. A failed load
 * is kept too, as undefined, and is not tried again while the program runs.
 */
let loading: Promise<Koffi | undefined> | undefined;
/** What calls the system's own functions. Loaded when it is first needed. */
const loadKoffi = () =>
  (loading ??= import('koffi').then(
    ({ default: koffi }) => koffi,
    () => undefined,
  ));

/** Whether the system can be asked who is at the other end of a connection. */
export const probePeerCredentialBackend = async (): Promise<boolean> => (await loadKoffi()) !== undefined;

/** Who listens on the endpoint. Undefined for whatever could not be read. */
export async function resolveDaemonPeerIdentity(socketPath: string): Promise<PeerIdentity | undefined> {
  const koffi = await loadKoffi();
  if (!koffi) return undefined;
  try {
    switch (process.platform) {
      case 'linux':
        // The `await` matters: without it a rejection would pass by the `catch` below and reach
        // the caller.
        return await withConnection(socketPath, (fd) => readLinuxPeer(koffi, fd));
      case 'darwin':
        return await withConnection(socketPath, (fd) => readMacPeer(koffi, fd));
      case 'win32':
        return readPipeServer(koffi, socketPath);
      default:
        return undefined;
    }
  } catch {
    return undefined;
  }
}

/** Connects, and hands over the connection's number in the system. */
function withConnection<Result>(
  socketPath: string,
  read: (descriptor: number) => Result | Promise<Result>,
): Promise<Result | undefined> {
  return new Promise((resolve, reject) => {
    const socket = connect(socketPath);
    // May run more than once, for instance when the timeout comes during a slow `read`. The first
    // settling counts; later ones have no effect.
    const finish = (settle: () => void) => {
      socket.destroy();
      settle();
    };
    socket.setTimeout(CONNECT_TIMEOUT_MS, () => finish(() => resolve(undefined)));
    socket.on('error', () => finish(() => resolve(undefined)));
    socket.on('connect', async () => {
      try {
        // Node has no public way to the descriptor, so it is taken from the internal handle. Where
        // there is none, -1 leads to undefined instead of a call with a wrong number.
        const { fd = -1 } = (socket as unknown as { _handle?: { fd?: number } })._handle ?? {};
        // Awaited before `finish`, because the descriptor is valid only until the socket is
        // destroyed.
        const result = fd < 0 ? undefined : await read(fd);
        finish(() => resolve(result));
      } catch (error) {
        finish(() => reject(error as Error));
      }
    });
  });
}

async function readLinuxPeer(koffi: Koffi, fd: number): Promise<PeerIdentity | undefined> {
  const SOL_SOCKET = 1;
  const SO_PEERCRED = 17;
  const getsockopt = koffi
    .load('libc.so.6')
    .func('int getsockopt(int fd, int level, int option, _Out_ uint8_t *value, _Inout_ uint32_t *length)');
  // Room for three fields of four bytes: pid at 0, uid at 4 and gid at 8. The gid is not used.
  const credentials = Buffer.alloc(12);
  if (getsockopt(fd, SOL_SOCKET, SO_PEERCRED, credentials, [credentials.length]) !== 0) return undefined;
  const pid = credentials.readInt32LE(0);
  // The kernel reports 0 for a process that this PID namespace cannot see.
  if (pid <= 0) return undefined;
  // The link may be unreadable, as for a process of another user. The identity is still of use
  // without a path, since a started daemon is matched by its pid.
  const executablePath = await readlink(`/proc/${pid}/exe`).catch(() => undefined);
  return { pid, uid: credentials.readUInt32LE(4), executablePath };
}

function readMacPeer(koffi: Koffi, fd: number): PeerIdentity | undefined {
  const SOL_LOCAL = 0;
  const LOCAL_PEERPID = 2;
  const system = koffi.load('libSystem.dylib');
  const getsockopt = system.func(
    'int getsockopt(int fd, int level, int option, _Out_ int32_t *value, _Inout_ uint32_t *length)',
  );
  const getpeereid = system.func('int getpeereid(int fd, _Out_ uint32_t *uid, _Out_ uint32_t *gid)');
  // One-element arrays serve as the out pointers: koffi writes the result back into them.
  const pidOut = [0];
  if (getsockopt(fd, SOL_LOCAL, LOCAL_PEERPID, pidOut, [4]) !== 0) return undefined;
  const [pid] = pidOut as [number];
  const uidOut = [0];
  // Unlike on Linux, the pid and the uid come from two separate calls, and both must succeed.
  if (pid <= 0 || getpeereid(fd, uidOut, [0]) !== 0) return undefined;
  return { pid, uid: uidOut[0], executablePath: macExecutablePath(system, pid) };
}

function macExecutablePath(system: ReturnType<Koffi['load']>, pid: number): string | undefined {
  try {
    const path = Buffer.alloc(4096);
    const length: number = system.func('int proc_pidpath(int pid, _Out_ uint8_t *path, uint32_t size)')(
      pid,
      path,
      path.length,
    );
    // The call returns the number of bytes written, so the unused rest of the buffer stays out of
    // the text.
    return length > 0 ? path.toString('utf8', 0, length) : undefined;
  } catch {
    return undefined;
  }
}

const FILE_READ_ATTRIBUTES = 128;
const OPEN_EXISTING = 3;
const ERROR_PIPE_BUSY = 231;
const PROCESS_QUERY_LIMITED_INFORMATION = 4096;
const PIPE_ATTEMPTS = 3;
const PIPE_WAIT_MS = 200;
/**
 * `CreateFileW` reports failure as -1. Read as unsigned this is 0xffffffffffffffff in 64 bits or
 * 0xffffffff in 32; zero is refused as well.
 */
const INVALID_HANDLES = [0n, 0xffff_ffff_ffff_ffffn, 0xffff_ffffn];

function readPipeServer(koffi: Koffi, pipe: string): PeerIdentity | undefined {
  const kernel32 = koffi.load('kernel32.dll');
  const createFile = kernel32.func(
    'uint64_t __stdcall CreateFileW(str16 path, uint32_t access, uint32_t share, void *security, uint32_t disposition, uint32_t flags, void *template)',
  );
  const getLastError = kernel32.func('uint32_t __stdcall GetLastError()');
  const waitForPipe = kernel32.func('int __stdcall WaitNamedPipeW(str16 path, uint32_t timeout)');
  const getServerPid = kernel32.func('int __stdcall GetNamedPipeServerProcessId(uint64_t pipe, _Out_ uint32_t *pid)');
  const closeHandle = kernel32.func('int __stdcall CloseHandle(uint64_t handle)');

  // With three attempts of at most 200 ms each, a busy pipe holds this synchronous function for
  // about 600 ms in waiting.
  for (let attempt = 0; attempt < PIPE_ATTEMPTS; attempt++) {
    const handle: bigint | number = createFile(pipe, FILE_READ_ATTRIBUTES, 0, null, OPEN_EXISTING, 0, null);
    // koffi may return a number or a bigint. `includes` does not treat 1 and 1n as equal, so the
    // handle is converted first.
    if (INVALID_HANDLES.includes(BigInt(handle))) {
      // Only a busy pipe is worth another attempt. A wait that returns 0 ran out or failed, which
      // ends the search.
      if (getLastError() !== ERROR_PIPE_BUSY || waitForPipe(pipe, PIPE_WAIT_MS) === 0) return undefined;
      continue;
    }
    try {
      const pidOut = [0];
      if (getServerPid(handle, pidOut) === 0) return undefined;
      const [pid] = pidOut as [number];
      return pid > 0 ? { pid, executablePath: windowsExecutablePath(kernel32, closeHandle, pid) } : undefined;
    } finally {
      // Runs on the early returns above too, so an opened handle is not leaked.
      closeHandle(handle);
    }
  }
  return undefined;
}

function windowsExecutablePath(
  kernel32: ReturnType<Koffi['load']>,
  closeHandle: (handle: bigint | number) => number,
  pid: number,
): string | undefined {
  const openProcess = kernel32.func('uint64_t __stdcall OpenProcess(uint32_t access, int inherit, uint32_t pid)');
  const queryName = kernel32.func(
    'int __stdcall QueryFullProcessImageNameW(uint64_t process, uint32_t flags, _Out_ uint8_t *name, _Inout_ uint32_t *size)',
  );
  const handle: bigint | number = openProcess(PROCESS_QUERY_LIMITED_INFORMATION, 0, pid);
  if (!handle) return undefined;
  try {
    const name = Buffer.alloc(65_536);
    const size = [32_768];
    // The size goes in as the room in characters and comes back as the characters written. UTF-16
    // takes two bytes for each unit: a path of 20 units is read from 40 bytes, and the buffer of
    // 65,536 bytes holds 32,768.
    return queryName(handle, 0, name, size) === 0 ? undefined : name.toString('utf16le', 0, size[0]! * 2);
  } finally {
    closeHandle(handle);
  }
}
