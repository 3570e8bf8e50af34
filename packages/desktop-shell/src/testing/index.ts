export { FakeShell } from './FakeShell';
export { FakeWindow } from './FakeWindow';
export { hasDisplayPrograms, startDisplay, type TestDisplay } from './startDisplay';
