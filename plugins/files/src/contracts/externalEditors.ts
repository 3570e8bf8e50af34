/*
 * Holds the table of external editors and derives from it the ids that requests and answers may
 * carry. `as const` keeps each id a literal type, so the schema and the type list the exact ids,
 * and a new row extends both without a second edit.
 */
import { z } from 'zod';

/** In the order of the menu. `commands` are looked up on the PATH one after the other. */
export const EXTERNAL_EDITORS = [
  { id: 'cursor', label: 'Cursor', commands: ['cursor'], baseArgs: [] },
  { id: 'trae', label: 'Trae', commands: ['trae'], baseArgs: [] },
  { id: 'kiro', label: 'Kiro', commands: ['kiro'], baseArgs: ['ide'] },
  { id: 'vscode', label: 'VS Code', commands: ['code'], baseArgs: [] },
  { id: 'vscode-insiders', label: 'VS Code Insiders', commands: ['code-insiders'], baseArgs: [] },
  { id: 'vscodium', label: 'VSCodium', commands: ['codium'], baseArgs: [] },
  { id: 'zed', label: 'Zed', commands: ['zed', 'zeditor'], baseArgs: [] },
  { id: 'antigravity', label: 'Antigravity', commands: ['agy'], baseArgs: [] },
  { id: 'idea', label: 'IntelliJ IDEA', commands: ['idea'], baseArgs: [] },
  { id: 'aqua', label: 'Aqua', commands: ['aqua'], baseArgs: [] },
  { id: 'clion', label: 'CLion', commands: ['clion'], baseArgs: [] },
  { id: 'datagrip', label: 'DataGrip', commands: ['datagrip'], baseArgs: [] },
  { id: 'dataspell', label: 'DataSpell', commands: ['dataspell'], baseArgs: [] },
  { id: 'goland', label: 'GoLand', commands: ['goland'], baseArgs: [] },
  { id: 'phpstorm', label: 'PhpStorm', commands: ['phpstorm'], baseArgs: [] },
  { id: 'pycharm', label: 'PyCharm', commands: ['pycharm'], baseArgs: [] },
  { id: 'rider', label: 'Rider', commands: ['rider'], baseArgs: [] },
  { id: 'rubymine', label: 'RubyMine', commands: ['rubymine'], baseArgs: [] },
  { id: 'rustrover', label: 'RustRover', commands: ['rustrover'], baseArgs: [] },
  { id: 'webstorm', label: 'WebStorm', commands: ['webstorm'], baseArgs: [] },
] as const;

/**
 * Only ids count here, not commands: 'zed' parses, while 'zeditor', a second command of the same
 * row, is refused. Removing a row also makes input that still names its id invalid.
 */
export const ExternalEditorId = z.enum(EXTERNAL_EDITORS.map(({ id }) => id));
export type ExternalEditorId = z.infer<typeof ExternalEditorId>;
