export { FakeShell } from './FakeShell';
export { FakeWindow } from './FakeWindow';
export { removeFolder } from './removeFolder';
export { hasDisplayPrograms, startDisplay, type TestDisplay } from './startDisplay';
