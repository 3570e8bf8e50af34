/*
 * Runs discovery over small hand-made plugin lists and compares the resulting order, contributions
 * and issues with what is expected. The fixtures centre on one plugin, `vorn.a`, which owns a note
 * type, a domain object that resolves it and an extension point; other plugins fill or require
 * what it has. Issues are compared as lists, so the tests also pin the order in which the checks
 * report. The last test covers `buildRegistrations` alone, which joins manifests with code.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { kernelCommandPoint } from '../builtin/commands';
import { builtInKernelDefinitions, kernelContextKeys } from '../builtin/definitions';
import { defineDomainObject, defineObjectType } from '../definitions/domainObjects';
import { defineExtensionPoint } from '../definitions/extensionPoints';
import { contributionsTo, declarePlugin } from './declarePlugin';
import { discoverPlugins } from './discovery';
import { buildRegistrations, type PluginDefinitions, type PluginRegistration } from './registrations';

/**
 * `manifest` is spread last, so a test can override the defaults, as the one with `displayName:
 * 'Again'` does. Without a `source` the plugin counts as bundled, which lets it use the `vorn.`
 * publisher.
 */
const plugin = (
  id: string,
  manifest: object = {},
  definitions?: PluginDefinitions,
  source: PluginRegistration['source'] = 'bundled',
): PluginRegistration => ({
  manifest: { manifestVersion: 1, id, displayName: id, version: '1.2.3', ...manifest },
  definitions,
  source,
});

const options = { kernelDefinitions: builtInKernelDefinitions, kernelContextKeys };
/**
 * Drops severity and plugin id, so a check made through this helper does not notice when an error
 * turns into a warning.
 */
const issuesOf = (...registrations: PluginRegistration[]) =>
  discoverPlugins(registrations, options).issues.map(({ code, message }) => `${code}: ${message}`);

const noteType = defineObjectType({ id: 'vorn.a/note', description: 'A note.' });
const notesObject = defineDomainObject({
  id: 'vorn.a/notes',
  home: 'main',
  state: z.object({ notes: z.record(z.string(), z.string()) }),
  objectType: noteType,
  lookup: (state, id) => state.notes[id],
});
/**
 * The manifest side of `notesObject`: its own id is the local name, while the object type is named
 * in full. Home and type must equal those of the definition, so a case below changes the home to
 * provoke an issue.
 */
const declaredNotes = { id: 'notes', home: 'main', objectType: noteType.id };
const barPoint = defineExtensionPoint({
  id: 'vorn.a/bar',
  kind: 'additive',
  metadata: z.object({ title: z.string() }),
});
/**
 * The manifest says `bar` and the definition `vorn.a/bar`, with equal kinds, so the point gets
 * into the tables and others can fill it.
 */
const withBar = plugin(
  'vorn.a',
  { extensionPoints: [{ id: 'bar', kind: 'additive' }] },
  { extensionPoints: [barPoint] },
);

test('a plugin starts after those whose extension points it fills, and only those', () => {
  const filling = declarePlugin({
    id: 'vorn.b',
    displayName: 'B',
    version: '1.0.0',
    requires: { 'vorn.c/notes': 'required' },
    contributions: {
      bars: contributionsTo(barPoint, [{ id: 'one', title: 'One' }]),
      commands: contributionsTo(kernelCommandPoint, [{ id: 'run', title: 'Run' }]),
    },
  });
  // `vorn.a/bar` is not written under `requires` but derived from the list `bars`, and derived
  // entries are optional. The command point belongs to the kernel and adds nothing, and the
  // written `vorn.c/notes` is kept.
  expect(filling.manifest.requires).toEqual({ 'vorn.a/bar': 'optional', 'vorn.c/notes': 'required' });
  // B is registered first, so A can only come before it through the derived requirement. B also
  // requires `vorn.c/notes`, which nobody here offers, and is still listed, since an unmet
  // requirement marks a plugin instead of removing it.
  const { plugins } = discoverPlugins([{ ...filling, source: 'bundled' }, withBar], options);
  expect(plugins.map(({ manifest }) => manifest.id)).toEqual(['vorn.a', 'vorn.b']);
});

test('manifests that are refused', () => {
  // The external `vorn.fake` is refused without taking its id, so the bundled one after it is
  // accepted and the third becomes the duplicate. An unknown field and an unknown host permission
  // both fail the schema.
  const { plugins, issues } = discoverPlugins([
    plugin('vorn.fake', {}, undefined, 'external'),
    plugin('vorn.fake'),
    plugin('vorn.fake', { displayName: 'Again' }),
    plugin('vorn.extra', { colour: 'red' }),
    plugin('vorn.rights', { permissions: { host: ['root'] } }),
    { manifest: { id: 3 }, source: 'bundled' },
  ]);
  expect(plugins.map(({ manifest }) => manifest.id)).toEqual(['vorn.fake']);
  // The last manifest has the number 3 as its id, so its issue can name no plugin.
  expect(issues.map(({ code, pluginId }) => [code, pluginId])).toEqual([
    ['reserved-publisher', 'vorn.fake'],
    ['duplicate-plugin', 'vorn.fake'],
    ['invalid-manifest', 'vorn.extra'],
    ['invalid-manifest', 'vorn.rights'],
    ['invalid-manifest', undefined],
  ]);
});

// A case holds a title, the manifest's fields, the definitions and the expected issues in order:
// duplicate names first, then what one side lacks, then what differs. In the case of a type
// without declaration, `vorn.a/note` is not in the tables, so it is refused as foreign although
// its prefix is the plugin's own.
test.each<[string, object, PluginDefinitions, string[]]>([
  [
    'a declared object type and the object that resolves it',
    { domainObjects: [declaredNotes], objectTypes: [{ id: 'note' }] },
    { domainObjects: [notesObject], objectTypes: [noteType] },
    [],
  ],
  [
    'what only one side knows',
    { domainObjects: [declaredNotes] },
    { extensionPoints: [barPoint], objectTypes: [{ ...noteType, id: 'vorn.b/note' }] },
    [
      'undeclared-extension-point: Extension point "vorn.a/bar" is not declared in plugin.json.',
      'foreign-definition: Object type "vorn.b/note" is outside the "vorn.a" namespace.',
      'undefined-domain-object: Domain object "vorn.a/notes" has no definition in contracts.',
    ],
  ],
  [
    'sides that differ',
    { extensionPoints: [{ id: 'bar', kind: 'exclusive' }], domainObjects: [{ ...declaredNotes, home: 'renderer' }] },
    { extensionPoints: [barPoint], domainObjects: [notesObject] },
    [
      'kind-mismatch: Extension point "vorn.a/bar" is declared "exclusive" but defined "additive".',
      'home-mismatch: Domain object "vorn.a/notes" is declared home "renderer" but defined "main".',
    ],
  ],
  [
    'one name for two things, and a type without declaration',
    { domainObjects: [declaredNotes], contextKeys: [{ id: 'notes' }] },
    { domainObjects: [notesObject] },
    [
      'duplicate-id: "vorn.a/notes" names more than one extension point, domain object, context key or object type.',
      'foreign-object-type: Domain object "vorn.a/notes" resolves "vorn.a/note", which is not an object type of its plugin.',
    ],
  ],
  [
    'an object that cannot find its entries',
    { domainObjects: [declaredNotes], objectTypes: [{ id: 'note' }] },
    { domainObjects: [{ ...notesObject, lookup: undefined }], objectTypes: [noteType] },
    ['missing-lookup: Domain object "vorn.a/notes" resolves "vorn.a/note" but declares no lookup.'],
  ],
])('%s', (_name, manifest, definitions, issues) =>
  expect(issuesOf(plugin('vorn.a', manifest, definitions))).toEqual(issues),
);

test('contributions are checked one by one; what is wrong costs only itself', () => {
  // Of the seven entries for `vorn.a/bar` two survive. The second `one` loses to the first, `two`
  // lacks the title that the point asks for, one has no id, `three` fails on its priority and
  // `five` on its condition.
  const extensions = {
    [barPoint.id]: [
      { id: 'one', title: 'One', extra: 1 },
      { id: 'one', title: 'Again' },
      { id: 'two' },
      { title: 'No id' },
      { id: 'three', title: 'Three', priority: 'high' },
      { id: 'four', title: 'Four', priority: 2, when: { all: ['vorn.b/ready', 'vorn.b/open:x'] } },
      { id: 'five', title: 'Five', when: { any: [] } },
    ],
    'vorn.a/gone': [{ id: 'x' }],
    'vorn.absent/point': [{ id: 'x' }],
  };
  // `open:*` covers `vorn.b/open:x` in the condition of `four`, while `vorn.b/ready` is declared
  // nowhere. That costs a warning, not the entry.
  const contributor = plugin('vorn.b', { contextKeys: [{ id: 'open:*' }], contributes: { extensions } });
  const { contributions } = discoverPlugins([withBar, contributor], options);
  // `extra` is gone because a plain zod object strips keys that it does not know, and the missing
  // priority has become 0.
  expect(contributions.map(({ entry }) => entry)).toEqual([
    { id: 'one', priority: 0, metadata: { title: 'One' } },
    {
      id: 'four',
      priority: 2,
      when: { all: ['vorn.b/ready', 'vorn.b/open:x'] },
      metadata: { title: 'Four' },
    },
  ]);
  // Issues of entries come in the order of the entries, followed by the two points that cannot be
  // found. Those two differ because `vorn.a` is among the registered plugins and `vorn.absent` is
  // not.
  expect(issuesOf(withBar, contributor)).toEqual([
    'duplicate-contribution: Duplicate contribution id "one" to "vorn.a/bar".',
    expect.stringMatching(/^invalid-contribution: Invalid contribution to "vorn.a\/bar": "two": title: /),
    'invalid-contribution: Invalid contribution to "vorn.a/bar": Every contribution needs a non-empty string id.',
    'invalid-contribution: Invalid contribution to "vorn.a/bar": "three": priority must be a finite number.',
    'unknown-context-key: Contribution "four" to "vorn.a/bar" uses undeclared context key "vorn.b/ready"; it evaluates to false.',
    'invalid-contribution: Invalid contribution to "vorn.a/bar": "five": invalid when condition.',
    'unknown-extension-point: Contributions target unknown extension point "vorn.a/gone".',
    'absent-extension-point-owner: Contributions to "vorn.absent/point" are ignored: "vorn.absent" is not installed.',
  ]);
});

test('a missing requirement reaches everything that needs the plugin, however far', () => {
  const point = (id: string) => defineExtensionPoint({ id: `${id}/point`, kind: 'additive' });
  const needing = (id: string, requires: Record<string, 'required' | 'optional'>) =>
    plugin(id, { requires, extensionPoints: [{ id: 'point', kind: 'additive' }] }, { extensionPoints: [point(id)] });
  // Registered against the order of need: C waits for B, and B for A. A goes first, since
  // `vorn.gone` is unknown and so gives nothing to wait for. Later rounds take the first ready
  // plugin of the list, which gives B, C and then D.
  const { plugins } = discoverPlugins([
    needing('vorn.c', { 'vorn.b/point': 'required' }),
    needing('vorn.b', { 'vorn.a/point': 'required' }),
    needing('vorn.a', { 'vorn.gone/point': 'required' }),
    needing('vorn.d', { 'vorn.a/point': 'optional', 'vorn.gone/point': 'optional' }),
  ]);
  // A passed-on reason names the direct owner, so C blames B and not A. D names its items as
  // optional and stays resolved, with no reason even for the absent one.
  expect(plugins.map(({ manifest, unresolvedReasons }) => [manifest.id, ...unresolvedReasons])).toEqual([
    ['vorn.a', 'Requires "vorn.gone/point", which is not available.'],
    ['vorn.b', 'Requires items from "vorn.a", which is unresolved.'],
    ['vorn.c', 'Requires items from "vorn.b", which is unresolved.'],
    ['vorn.d'],
  ]);
});

test('a code part without a manifest is a mistake of the build', () => {
  // These manifests would not pass validation, but joining looks at the ids and the named part
  // alone.
  const bundled = [{ manifest: { id: 'vorn.a' } }, { manifest: { id: 'vorn.b' } }];
  expect(buildRegistrations({ 'vorn.b': 'code' }, bundled)).toEqual([
    { manifest: { id: 'vorn.a' }, source: 'bundled' },
    { manifest: { id: 'vorn.b' }, source: 'bundled', entry: 'code' },
  ]);
  expect(() => buildRegistrations({ 'vorn.x': 'code' }, bundled)).toThrow(
    'Plugin entry "vorn.x" has no bundled manifest.',
  );
  // The part is looked up as a field of the manifest, and that of `vorn.b` has no `web`.
  expect(() => buildRegistrations({ 'vorn.b': 'code' }, bundled, 'web')).toThrow(
    'Plugin "vorn.b" has a part that it does not declare: "web".',
  );
});
