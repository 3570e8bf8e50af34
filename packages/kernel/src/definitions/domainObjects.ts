import type { z } from 'zod';
import type { HostPermission } from '../builtin/hostPermissions';

/** Where a kernel runs: the main process or a window. */
export type KernelProcess = 'main' | 'renderer';

export interface MethodDefinition<Input extends z.ZodType = z.ZodType, Output extends z.ZodType = z.ZodType> {
  input: Input;
  output: Output;
}
export type MethodDefinitions = Record<string, MethodDefinition>;
export type EventDefinitions = Record<string, z.ZodType>;

export interface ObjectTypeDefinition {
  id: string;
  /** Says what the objects are keyed by. */
  description: string;
}

/** Points at an object of some plugin: the id of an object type and the key within that type. */
export interface ObjectRef {
  type: string;
  id: string;
}

/** Typed state that lives in one process, with the operations on it and what it announces. */
export interface DomainObjectDefinition<
  State extends z.ZodType = z.ZodType,
  Methods extends MethodDefinitions = MethodDefinitions,
  Events extends EventDefinitions = EventDefinitions,
  Entry = unknown,
> {
  id: string;
  /** An object of the main process is mirrored into every window; one of a window exists only there. */
  home: KernelProcess;
  description?: string;
  /** What callers other than the owner need in order to call the methods. State and events are open to all. */
  permission?: HostPermission;
  /** Methods may be called only from the home process. */
  homeCallersOnly?: boolean;
  state: State;
  methods: Methods;
  events: Events;
  /** Finds one entry of a keyed state. */
  lookup?(state: z.output<State>, key: string): Entry | null | undefined;
  /** The object type whose references `lookup` resolves. */
  objectType?: ObjectTypeDefinition;
}

type Given<Definition> = Omit<Definition, 'methods' | 'events'>;

export function defineDomainObject<
  State extends z.ZodType,
  Methods extends MethodDefinitions = Record<never, never>,
  Events extends EventDefinitions = Record<never, never>,
  Entry = unknown,
>(
  definition: Given<DomainObjectDefinition<State, Methods, Events, Entry>> & { methods?: Methods; events?: Events },
): DomainObjectDefinition<State, Methods, Events, Entry> {
  return { ...definition, methods: definition.methods ?? ({} as Methods), events: definition.events ?? ({} as Events) };
}

export function defineMethod<Input extends z.ZodType, Output extends z.ZodType>(
  input: Input,
  output: Output,
): MethodDefinition<Input, Output> {
  return { input, output };
}

export function defineObjectType(definition: ObjectTypeDefinition): ObjectTypeDefinition {
  return definition;
}

export function objectRef(objectType: ObjectTypeDefinition, id: string): ObjectRef {
  return { type: objectType.id, id };
}

export function isObjectRef(objectType: ObjectTypeDefinition, value: unknown): value is ObjectRef {
  if (typeof value !== 'object' || value === null) return false;
  const { type, id } = value as Partial<ObjectRef>;
  return type === objectType.id && typeof id === 'string';
}
