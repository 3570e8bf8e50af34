// Everything on the page in one file, so that it appears at once.
export { UpdateSection } from '../../updates/UpdateSection';
export { AboutPage } from './AboutPage';
export { AgentConfigRow } from './AgentConfigRow';
export { LegalSettingsBlock } from './LegalSettingsBlock';
export { SupportSection } from './SupportSection';
