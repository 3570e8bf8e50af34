/*
 * Runs one method call on a domain object and turns what goes wrong into a `KernelError`. The
 * method is looked up, then access, input, result and output follow in that order, so an
 * implementation sees only validated input from an admitted caller. Unexpected failures go to
 * `onUnexpectedError`, while the caller gets a general sentence.
 */
import { kernelCallerPermissions, type HostPermission } from '../builtin/hostPermissions';
import { isKernelError, KernelError, OPERATION_FAILED } from '../errors';
import { KERNEL_OWNER } from '../ids';
import type { DomainObjectEntry } from './DomainObjectEntry';
import type { CallerContext } from './types';

interface InvocationOptions {
  permissionsOf: (pluginId: string) => readonly HostPermission[];
  /** Told of failures that are nobody's answer to the caller. */
  onUnexpectedError?: (error: unknown) => void;
}

/** Runs a method of an object that this process provides, for a caller in either process. */
export async function invokeMethod(
  entry: DomainObjectEntry,
  name: string,
  input: unknown,
  caller: CallerContext,
  options: InvocationOptions,
): Promise<unknown> {
  const { id, methods = {} } = entry;
  const definitions = entry.definition.methods;
  // Own keys only, so a name like 'constructor' ends in NOT_FOUND rather than at an inherited
  // function.
  const definition = Object.hasOwn(definitions, name) ? definitions[name] : undefined;
  const implementation = Object.hasOwn(methods, name) ? methods[name] : undefined;
  if (!definition || !implementation) throw new KernelError('NOT_FOUND', `"${id}" has no method "${name}".`);
  // Comes before validation, so a refused caller is not told whether its input was valid.
  requireAccess(entry, caller, options);
  const parsedInput = definition.input.safeParse(input);
  if (!parsedInput.success) {
    throw new KernelError('VALIDATION', `Invalid input for "${id}.${name}".`, { cause: parsedInput.error });
  }
  const result = await runMethod(() => implementation(parsedInput.data, caller), options);
  const output = definition.output.safeParse(result);
  if (output.success) return output.data;
  options.onUnexpectedError?.(
    new Error(`"${id}.${name}" returned output that does not match its schema.`, { cause: output.error }),
  );
  throw new KernelError('INTERNAL', OPERATION_FAILED);
}

async function runMethod(run: () => unknown, { onUnexpectedError }: InvocationOptions): Promise<unknown> {
  try {
    // The `await` keeps a rejected promise inside this `try`; returned bare, it would skip the
    // `catch`.
    return await run();
  } catch (error) {
    // Any other code is a deliberate answer to the caller and is not reported.
    if (!isKernelError(error) || error.code === 'INTERNAL') onUnexpectedError?.(error);
    throw isKernelError(error) ? error : new KernelError('INTERNAL', OPERATION_FAILED, { cause: error });
  }
}

function requireAccess(entry: DomainObjectEntry, caller: CallerContext, { permissionsOf }: InvocationOptions): void {
  const { id, home, homeCallersOnly, permission } = entry.definition;
  const isAtHome = caller.process === home;
  // Stands before the exemptions below, so it binds the owner too.
  if (homeCallersOnly && !isAtHome) {
    throw new KernelError('PERMISSION_DENIED', `"${id}" can only be called from the ${home} process.`);
  }
  const isKernel = caller.pluginId === KERNEL_OWNER;
  // The kernel is exempt only at home; elsewhere, owning the object does not help it.
  if (!permission || (isKernel && isAtHome) || (!isKernel && caller.pluginId === entry.owner)) return;
  const held = isKernel ? kernelCallerPermissions : permissionsOf(caller.pluginId);
  if (held.includes(permission)) return;
  const message = `"${caller.pluginId}" needs the "${permission}" permission to use "${id}".`;
  throw new KernelError('PERMISSION_DENIED', message);
}
