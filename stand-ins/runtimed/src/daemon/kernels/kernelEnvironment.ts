import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import type { Python } from '../environments/findPython';

/**
 * Plots stand on the notebook's own ground, and their words can be read on light and on dark. Nobody knows the ground of a
 * file, so it brings its own: a white that nobody else writes, by which the kernel knows what to leave out on the screen.
 * The grid is written in numbers: matplotlib 3.6, as Debian 12 has it, draws other colours without their transparency.
 */
const PLOT_STYLE = `font.size: 8
figure.facecolor: fffffe
figure.edgecolor: none
figure.figsize: 6.4, 3.2
figure.dpi: 100
axes.facecolor: none
axes.edgecolor: 787878
axes.linewidth: 0.6
axes.labelcolor: 787878
axes.titlecolor: 787878
axes.titlesize: medium
axes.spines.top: False
axes.spines.right: False
axes.axisbelow: True
axes.prop_cycle: cycler('color', ['2563eb', '16a34a', 'd28100', '9333ea', '009689', 'dc2626', 'db5fa8', '8b5e3c', '0c9bdd', '7c8500'])
grid.color: (0.47, 0.47, 0.47, 0.25)
grid.linewidth: 0.6
text.color: 787878
xtick.color: 787878
xtick.major.size: 0
ytick.color: 787878
ytick.major.size: 0
legend.frameon: False
legend.labelcolor: 787878
`;

/** Where matplotlib looks for the person's own style. One in the notebook's folder comes first in any case. */
function hasOwnStyle({ MPLCONFIGDIR, XDG_CONFIG_HOME }: NodeJS.ProcessEnv): boolean {
  const folder = MPLCONFIGDIR || join(XDG_CONFIG_HOME || join(homedir(), '.config'), 'matplotlib');
  return existsSync(join(folder, 'matplotlibrc'));
}

/** What was set for this program itself. */
const isPrivate = (name: string) => /^(?:RUNTIMED_.*|VORN_PARENT_PID)$/i.test(name);

/** What a notebook's Python finds in its environment: the programs of its own folder first, and how plots look. */
export function kernelEnvironment({ environment, executable }: Python, folder: string): NodeJS.ProcessEnv {
  const style = join(folder, 'matplotlibrc');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(style, PLOT_STYLE);
  const inherited = Object.entries(process.env).filter(([name]) => !isPrivate(name));
  return {
    // A style that the person chose comes first.
    ...(!hasOwnStyle(process.env) && { MATPLOTLIBRC: style }),
    // By this plotly knows pages that draw its plots themselves. It would else write all of its script into the notebook.
    NTERACT_EXE: process.execPath,
    ...Object.fromEntries(inherited),
    ...(environment && {
      VIRTUAL_ENV: environment,
      PATH: [dirname(executable), process.env.PATH].filter(Boolean).join(delimiter),
    }),
  };
}
