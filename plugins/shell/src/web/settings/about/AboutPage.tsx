/*
 * Puts the settings heading above the blocks contributed to the about section point. The blocks
 * bring their own content, so this page needs no knowledge of them.
 */
import { ContributionView, useContributions } from '@vorn/kernel/react';
import { aboutSectionPoint } from '@vorn/plugin-shell/contracts';
import { SettingsSectionHeading } from '@vorn/ui';

/** What runs here, in the blocks of all plugins. */
export function AboutPage() {
  const blocks = useContributions(aboutSectionPoint);
  return (
    <>
      <SettingsSectionHeading />
      {blocks.map((block) => (
        <ContributionView key={block.key} contribution={block} />
      ))}
    </>
  );
}
