/*
 * Describes the settings for automatic worktree cleanup and the domain object that publishes them.
 * One schema checks both the state and the result of update; its partial form is what update and
 * preview take, and preview answers with a count instead of settings.
 */
import { defineDomainObject, defineMethod } from '@vorn/kernel';
import { z } from 'zod';

export const WorktreeCleanupSettings = z.object({
  deleteMerged: z.boolean(),
  deleteInactive: z.boolean(),
  inactiveDays: z.int().min(1).max(365),
  deleteArchived: z.boolean(),
  /** 0: as soon as the session is archived. */
  archivedDays: z.int().min(0).max(365),
  deleteOnSessionDelete: z.boolean(),
});
export type WorktreeCleanupSettings = z.infer<typeof WorktreeCleanupSettings>;

export const defaultWorktreeCleanupSettings: WorktreeCleanupSettings = {
  deleteMerged: false,
  deleteInactive: false,
  inactiveDays: 7,
  deleteArchived: false,
  archivedDays: 7,
  deleteOnSessionDelete: false,
};

/**
 * Fields left out stay absent, as partial adds no defaults. The ranges still hold: inactiveDays 0
 * is refused, archivedDays 0 passes.
 */
export const WorktreeCleanupPatch = WorktreeCleanupSettings.partial();
export type WorktreeCleanupPatch = z.infer<typeof WorktreeCleanupPatch>;

export const worktreeCleanupObject = defineDomainObject({
  id: 'vorn.git/worktree-cleanup',
  home: 'main',
  description: 'Which automatic worktree cleanup rules apply, and after how many days.',
  state: WorktreeCleanupSettings,
  methods: {
    update: defineMethod(WorktreeCleanupPatch, WorktreeCleanupSettings),
    /** How many worktrees would be deleted if the patch were applied. */
    preview: defineMethod(WorktreeCleanupPatch, z.object({ matchCount: z.int().min(0) })),
  },
});
