import { execFile } from 'node:child_process';

const STATUS = '--dest org.a11y.Bus --object-path /org/a11y/bus'.split(' ');
const READ = ['--method', 'org.freedesktop.DBus.Properties.Get', 'org.a11y.Status', 'ScreenReaderEnabled'];

/** Whether the desktop has its screen read out. The answer looks like `(<true>,)`. */
export const isScreenReaderOn = (): Promise<boolean> =>
  new Promise((resolve) => {
    execFile('gdbus', ['call', '--session', '--timeout', '2', ...STATUS, ...READ], (error, answer) =>
      resolve(!error && answer.includes('true')),
    );
  });
