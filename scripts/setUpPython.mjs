// Installs what runs notebooks, when no Python here has it. It takes a minute, so `npm start` does it beside the program
// that already runs. Without the right to install, a notebook says what is missing.
import { run } from './lib.mjs';
import { installWithSystem } from './setup.mjs';

/** Debian has the pip for new environments in the package with `ensurepip`. Plotly shows no figure without `nbformat`. */
const MODULES = '["ipykernel", "pip", "ensurepip", "nbformat"]';
const HAS_ALL = `import importlib.util as u; exit(not all(map(u.find_spec, ${MODULES})))`;

function canRunNotebooks(python) {
  try {
    return run(python, ['-c', HAS_ALL], { stdio: 'ignore' }) === 0;
  } catch {
    return false;
  }
}

if (!['python3', '/usr/bin/python3'].some(canRunNotebooks)) {
  const packages = ['python3-ipykernel', 'python3-pip', 'python3-venv', 'python3-nbformat'];
  installWithSystem('Python for notebooks', '--no-install-recommends', ...packages);
}
