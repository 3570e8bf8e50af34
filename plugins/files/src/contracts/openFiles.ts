import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

const Id = z.string().min(1).max(256);
/** Absolute. */
const FilePath = z.string().min(1).max(32_768);

export const OpenDocumentPane = z.object({ workSessionId: Id, paneId: Id });
export type OpenDocumentPane = z.infer<typeof OpenDocumentPane>;

export const OpenDocumentReport = OpenDocumentPane.extend({
  path: FilePath,
  /** There are edits that were not saved. */
  dirty: z.boolean(),
  saving: z.boolean(),
});
export type OpenDocumentReport = z.infer<typeof OpenDocumentReport>;

export const OpenDocument = OpenDocumentReport.extend({
  /** The window that reported it. */
  windowId: z.string(),
});
export type OpenDocument = z.infer<typeof OpenDocument>;

/** The paths of a file before and after it was renamed or moved. */
export const FileMove = z.object({ workSessionId: Id, from: FilePath, to: FilePath });
export type FileMove = z.infer<typeof FileMove>;

const TrashedPath = z.object({ path: FilePath });

/** What was typed into a pane and not saved yet, for whichever view of it comes next. */
export const UnsavedText = z.object({
  path: FilePath,
  contents: z.string(),
  /** As it was read or last saved, with the revision that names it. */
  originalContents: z.string(),
  revision: z.string(),
  /** Where the caret was, counted from 0. */
  place: z.object({ line: z.int().min(0), character: z.int().min(0) }).optional(),
});
export type UnsavedText = z.infer<typeof UnsavedText>;

/** What has changed in a text since it was last kept: a long one does not travel whole with every key. */
export const UnsavedTextChange = UnsavedText.pick({ place: true }).extend({
  start: z.int().min(0),
  /** Where the replaced part ended. */
  end: z.int().min(0),
  insert: z.string(),
});
export type UnsavedTextChange = z.infer<typeof UnsavedTextChange>;

/** Only the plugin's own windows call the methods, each for its panes. */
export const openFilesObject = defineDomainObject({
  id: 'vorn.files/open-files',
  home: 'main',
  description: 'The files Files panes show in every window, and whether they hold unsaved edits.',
  state: z.object({ documents: z.array(OpenDocument) }),
  methods: {
    report: defineMethod(OpenDocumentReport, noValue),
    forget: defineMethod(OpenDocumentPane, noValue),
    /** Drops all that the calling window reported. */
    reset: defineMethod(noValue, noValue),
    announceMove: defineMethod(FileMove, noValue),
    /** Once the tabs of what was trashed are closed. */
    announceTrashed: defineMethod(TrashedPath, noValue),
    /** Keeps a pane's text while it is unsaved; null once there is nothing to keep. */
    keepText: defineMethod(OpenDocumentPane.extend({ text: UnsavedText.nullable() }), noValue),
    /** Answers false when there is no kept text to change. */
    changeKeptText: defineMethod(OpenDocumentPane.extend({ change: UnsavedTextChange }), z.boolean()),
    keptText: defineMethod(OpenDocumentPane, UnsavedText.nullable()),
    /** The pane's file is there again: a text without edits, kept because there was no other, is let go. */
    letGoOfUnedited: defineMethod(OpenDocumentPane, noValue),
  },
  events: { moved: FileMove, trashed: TrashedPath },
});
