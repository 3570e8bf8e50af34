/*
 * Tests plugin files, skill links and the clean-up of older plugin files on real temporary
 * folders. Each test mixes the program's own entries with ones that look like the user's, and
 * checks both the reported outcome and what is left on disk.
 */
import { existsSync, lstatSync, mkdirSync, readFileSync, readlinkSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../testing/startCore';
import { ManagedAgentPluginConfig, removeLegacyConfigPlugins } from './ManagedAgentPluginConfig';
import { VornSkillConfig } from './VornSkillConfig';

it('keeps the agent plugins of each plugin, and no file of the user', async () => {
  const folder = join(temporaryFolder(), 'plugins');
  const source = join(temporaryFolder(), 'tools.js');
  const plugins = new ManagedAgentPluginConfig(folder);
  // The same call is repeated as the source file changes, which gives created, up-to-date and
  // updated in turn.
  const install = () => plugins.install('vorn.git', 'tools', source);
  writeFileSync(source, 'export default 1;');
  expect(await install()).toEqual({ kind: 'written', reason: 'created' });
  expect(await install()).toEqual({ kind: 'skipped', reason: 'up-to-date' });
  writeFileSync(source, 'export default 2;');
  expect(await install()).toEqual({ kind: 'written', reason: 'updated' });

  const file = join(folder, 'fernhold-tools.js');
  expect(readFileSync(file, 'utf8')).toBe('// Vorn Zudovuz managed plugin: vorn.git/tools\nexport default 2;');
  // The short owner from earlier versions still counts as vorn.git, both when listing and when
  // removing.
  writeFileSync(file, '// Vorn Zudovuz managed plugin: git/tools\n');
  expect(await plugins.listOwnedPluginIds('vorn.git')).toEqual(['tools']);
  expect(await plugins.remove('acme.other', 'tools')).toEqual({ kind: 'skipped', reason: 'not-owned' });
  expect(await plugins.remove('vorn.git', 'tools')).toEqual({ kind: 'removed', reason: 'explicit' });

  // Without a header the file belongs to the user, so the install is refused and the text stays.
  writeFileSync(file, 'mine');
  expect(await install()).toMatchObject({ reason: 'plugin file is not owned by vorn.git' });
  // The id fails on its first character, before any path is built from it.
  expect(await plugins.install('vorn.git', '../x', source)).toMatchObject({ kind: 'skipped-error' });
  expect(readFileSync(file, 'utf8')).toBe('mine');
});

it('links skills, and removes links but never what they lead to', async () => {
  const [folder, first, second] = [join(temporaryFolder(), 'skills'), temporaryFolder(), temporaryFolder()];
  for (const skill of [first, second]) writeFileSync(join(skill, 'SKILL.md'), '');
  const skills = new VornSkillConfig(folder);
  expect(await skills.install('acme.one', 'review', temporaryFolder())).toMatchObject({
    reason: 'skill folder has no SKILL.md',
  });
  // The refusal came before the skills folder was created.
  expect(existsSync(folder)).toBe(false);
  expect(await skills.install('acme.one', 'review', first)).toEqual({ kind: 'written', reason: 'created' });
  // The link of acme.one still stands, so a second source cannot take its id.
  expect(await skills.install('acme.two', 'review', second)).toMatchObject({ reason: 'owned-by-other-source' });
  expect(await skills.install('acme.one', 'review', second)).toEqual({ kind: 'written', reason: 'updated' });
  expect(readlinkSync(join(folder, 'review'))).toBe(second);

  mkdirSync(join(folder, 'own'));
  // Leads to the very folder that is installed next, yet has no record and so counts as foreign.
  symlinkSync(first, join(folder, 'linked'));
  for (const id of ['own', 'linked']) {
    expect(await skills.install('acme.one', id, first)).toEqual({ kind: 'skipped', reason: 'not-owned' });
  }
  // The skipped installs left no records behind.
  expect(await skills.listOwnedSkillIds('acme.one')).toEqual(['review']);
  expect(await skills.remove('acme.one', 'review')).toEqual({ kind: 'removed', reason: 'explicit' });
  // Only the link went; the folder it led to is still there.
  expect(lstatSync(second).isDirectory()).toBe(true);
  // With the last record gone, the record file goes too.
  expect(existsSync(join(folder, '.vorn-desktop-ownership.json'))).toBe(false);
});

it("removes earlier versions' plugin files and leaves the user's", async () => {
  const folder = temporaryFolder();
  const plugin = join(folder, 'plugin');
  mkdirSync(plugin);
  // The name fits but the header is missing, so this one must survive.
  writeFileSync(join(plugin, 'fernhold-tools.ts'), 'mine');
  writeFileSync(join(plugin, 'fernhold-old.ts'), '// Vorn Zudovuz managed plugin: git/old\n');
  // Empty on purpose: this file is recognised by its name, not by its content.
  writeFileSync(join(plugin, 'fernhold-desktop-caller-context.js'), '');
  await removeLegacyConfigPlugins(folder);
  expect(
    ['fernhold-tools.ts', 'fernhold-old.ts', 'fernhold-desktop-caller-context.js'].map((name) =>
      existsSync(join(plugin, name)),
    ),
  ).toEqual([true, false, false]);
});
