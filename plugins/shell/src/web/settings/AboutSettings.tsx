/*
 * Draws each contribution to the about section point, in the order `useContributions` gives.
 */
import { ContributionView, useContributions } from '@vorn/kernel/react';
import { aboutSectionPoint } from '@vorn/plugin-shell/contracts';

export const AboutSettings = () =>
  useContributions(aboutSectionPoint).map((section) => <ContributionView key={section.key} contribution={section} />);
