// Installs what runs notebooks, when no Python here has it. It takes a minute, so `npm start` does it beside the program
// that already runs. Without the right to install, a notebook says what is missing.
import { run } from './lib.mjs';
import { installWithSystem } from './setup.mjs';

const HAS_BOTH = 'import importlib.util as u; exit(not (u.find_spec("ipykernel") and u.find_spec("pip")))';

function canRunNotebooks(python) {
  try {
    return run(python, ['-c', HAS_BOTH], { stdio: 'ignore' }) === 0;
  } catch {
    return false;
  }
}

if (!['python3', '/usr/bin/python3'].some(canRunNotebooks)) {
  installWithSystem('Python for notebooks', '--no-install-recommends', 'python3-ipykernel', 'python3-pip');
}
