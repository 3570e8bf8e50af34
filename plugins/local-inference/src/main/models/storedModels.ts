import { z } from 'zod';
import { LocalModel, ModelSettings, ServerSettings } from '../../contracts';
import { type FlagCheck, validateLlamaFlag, validateServerLlamaFlag } from '../../contracts/llamaFlags';

/** What can be left out is, where it cannot be used. */
function lenient<Shape extends z.ZodRawShape>({ shape }: z.ZodObject<Shape>): z.ZodObject<Shape> {
  const fields = Object.entries(shape).map(([name, field]) => [
    name,
    field instanceof z.ZodOptional ? field.catch(undefined) : field,
  ]);
  return z.object(Object.fromEntries(fields) as Shape);
}

/** Those that may be set. */
const flags = (check: (name: string, value: string) => FlagCheck) =>
  z
    .record(z.string(), z.unknown())
    .transform((given) => {
      const checked = Object.entries(given).map(([name, value]) => check(name, String(value)));
      return Object.fromEntries(checked.flatMap((flag) => (flag.ok ? [[flag.key, flag.value] as const] : [])));
    })
    .optional()
    .catch(undefined);

/** As they stand in a file that somebody may have edited: a value that cannot be used costs nothing but itself. */
export const StoredModel = lenient(LocalModel).extend({
  name: LocalModel.shape.name.catch('Unnamed model'),
  available: z.boolean().catch(true),
  addedAt: LocalModel.shape.addedAt.catch(0),
  settings: lenient(ModelSettings)
    .extend({ llamaFlags: flags(validateLlamaFlag) })
    .optional()
    .catch(undefined),
});
export const StoredServerSettings = lenient(ServerSettings).extend({ llamaFlags: flags(validateServerLlamaFlag) });
