/*
 * Builds the tools through which the agent works with conda. A call is checked against the tool's
 * input, which is a shared schema narrowed by `withOneTarget`, which refuses `name` together with
 * `prefix`, and `withNamedChannels`, which refuses local sources as channels. It then goes to a
 * method of the conda object, or to `openSettings` for the setup tool. `tool` wraps each of these
 * so that policy failures are tracked on their way to the agent, and the descriptions are joined
 * on at the end.
 */
import type { DomainObjectMethods } from '@vorn/kernel';
import type { ToolImplementation } from '@vorn/plugin-core/contracts';
import { z } from 'zod';
import {
  AGENT_CHANNEL_MESSAGE,
  condaObject,
  ENVIRONMENTS_TELEMETRY_EVENTS,
  EnvironmentTarget,
  FindRepodataInput,
  isLocalSource,
  PackagesInput,
  UpdatePackagesInput,
} from '../../contracts';
import { policyTelemetryData } from '../../shared/policyTelemetryData';
import { type CondaToolKey, TOOL_DESCRIPTIONS } from './descriptions';

type CondaMethods = DomainObjectMethods<typeof condaObject>;

interface ToolOptions {
  /**
   * Several of these methods are handed to `tool` as bare functions, so they must work without
   * `this`.
   */
  conda: CondaMethods;
  track: (event: string, data: Record<string, unknown>) => void;
  openSettings: () => Promise<void>;
}

const { createEnvironment, cloneEnvironment, removePackages, addChannel, removeChannel } = condaObject.methods;
/**
 * Strict, so a call that passes any field to a tool without input is refused rather than having
 * the field dropped.
 */
const nothing = z.strictObject({});

/** The agent says in one way which environment it means. */
const withOneTarget = <Input extends z.ZodObject>(input: Input) =>
  input.refine(({ name, prefix }) => name === undefined || prefix === undefined, {
    message: 'Provide exactly one of `name` or `prefix`, not both.',
    path: ['prefix'],
  });

/** People may name a channel by its address, the agent may not. */
const withNamedChannels = <Input extends z.ZodObject>(input: Input, field: 'channel' | 'channels' = 'channels') =>
  input.refine(({ [field]: given }) => !z.array(z.string()).catch([]).parse([given].flat()).some(isLocalSource), {
    message: AGENT_CHANNEL_MESSAGE,
    path: [field],
  });

/** The agent's tools: each is one method of the conda object, with stricter input. */
export function createCondaTools({ conda, track, openSettings }: ToolOptions) {
  function tool<Input extends z.ZodObject>(
    input: Input,
    run: (input: z.output<Input>) => Promise<unknown>,
  ): Omit<ToolImplementation<Input>, 'description'> {
    return {
      input,
      async run(given) {
        try {
          // The `await` is needed: without it a rejected promise would leave this block before
          // `catch` could see it, and nothing would be tracked.
          return await run(given);
        } catch (error) {
          const data = policyTelemetryData(error, 'agent_tool');
          // Errors for which there is no policy data are not tracked.
          if (data) track(ENVIRONMENTS_TELEMETRY_EVENTS.environmentPolicyBlocked, { ...data });
          // The same error goes on unchanged, since the descriptions tell the agent how to act on
          // its code and its text.
          throw error;
        }
      },
    };
  }

  // `satisfies` holds this list to the keys of `TOOL_DESCRIPTIONS` in both directions, a missing
  // tool and an unknown one, while each entry keeps its own input type. The input for creating
  // leaves out `prefix`, so the agent gives a new environment a name but not a place.
  const tools = {
    'conda.setup.open': tool(nothing, async () => {
      await openSettings();
      return { opened: true };
    }),
    'conda.envs.list': tool(nothing, () => conda.listEnvironments()),
    'conda.envs.create': tool(
      withNamedChannels(createEnvironment.input.omit({ prefix: true })),
      conda.createEnvironment,
    ),
    'conda.envs.delete': tool(withOneTarget(EnvironmentTarget), conda.deleteEnvironment),
    'conda.envs.clone': tool(cloneEnvironment.input, conda.cloneEnvironment),
    'conda.packages.list': tool(withOneTarget(EnvironmentTarget), conda.listPackages),
    'conda.packages.install': tool(withNamedChannels(withOneTarget(PackagesInput)), conda.installPackages),
    'conda.packages.remove': tool(withOneTarget(removePackages.input), conda.removePackages),
    'conda.packages.update': tool(withNamedChannels(withOneTarget(UpdatePackagesInput)), conda.updatePackages),
    'conda.channels.list': tool(nothing, () => conda.listChannels()),
    'conda.channels.add': tool(withNamedChannels(addChannel.input, 'channel'), conda.addChannel),
    'conda.channels.remove': tool(withNamedChannels(removeChannel.input, 'channel'), conda.removeChannel),
    'conda.repodata.find': tool(withNamedChannels(FindRepodataInput), conda.findRepodata),
  } satisfies Record<CondaToolKey, unknown>;

  const described = Object.entries(tools).map(([key, implementation]) => [
    key,
    { ...implementation, description: TOOL_DESCRIPTIONS[key as CondaToolKey] },
  ]);
  // `Object.fromEntries` forgets which keys it was given; the cast brings them back and rests on
  // the `satisfies` check above.
  return Object.fromEntries(described) as Record<CondaToolKey, ToolImplementation>;
}
