import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

/**
 * `human-in-the-loop` asks before files are edited or commands run; `autonomous` edits files in the workspace without
 * asking and still asks before commands and notebook code.
 */
export const WORK_STYLES = ['human-in-the-loop', 'autonomous'] as const;

export const WorkStyle = z.enum(WORK_STYLES);
export type WorkStyle = z.infer<typeof WorkStyle>;

export const workStyleObject = defineDomainObject({
  id: 'vorn.core/work-style',
  home: 'main',
  description: "The work style: permission rules written to the user's global Vorn config.",
  /** Null until a style is applied during this run. */
  state: z.object({ style: WorkStyle.nullable() }),
  methods: {
    /** The permission keys of the user's own configuration that applying a style would replace. */
    conflicts: defineMethod(noValue, z.object({ keys: z.array(z.string()) })),
    apply: defineMethod(z.object({ style: WorkStyle }), noValue),
  },
});
