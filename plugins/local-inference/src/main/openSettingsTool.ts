/*
 * Defines a tool without input that opens the app's settings at the section for local models.
 */
import type { PluginSdk } from '@vorn/kernel';
import { defineTool } from '@vorn/plugin-core/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { z } from 'zod';
import { LOCAL_MODEL_SETTINGS_SECTION } from '../contracts';

export const createOpenSettingsTool = ({ domainObjects }: Pick<PluginSdk, 'domainObjects'>) =>
  defineTool({
    description:
      'Open the Local Model Server settings in the desktop app. Use this when the user asks to view, configure, or manage their local model server or local model catalog.',
    input: z.strictObject({}),
    async run() {
      // The object is looked up on each run, so the tool can be created before navigation is
      // provided.
      await domainObjects.get(navigationObject)?.methods.openSettings({ section: LOCAL_MODEL_SETTINGS_SECTION });
      return { opened: true };
    },
  });
