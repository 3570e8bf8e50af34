export { FakeShell } from './FakeShell';
export { FakeWindow } from './FakeWindow';
