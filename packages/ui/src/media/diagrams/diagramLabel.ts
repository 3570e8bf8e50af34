/**
 * Names the kind of a diagram from the first word of its source, after front matter, blank lines
 * and `%%` comments. Words that are not in this table give the plain `Diagram`.
 */
const labels: Record<string, string> = {
  flowchart: 'Flowchart',
  graph: 'Flowchart',
  sequenceDiagram: 'Sequence diagram',
  classDiagram: 'Class diagram',
  stateDiagram: 'State diagram',
  'stateDiagram-v2': 'State diagram',
  erDiagram: 'ER diagram',
  journey: 'User journey',
  gantt: 'Gantt chart',
  pie: 'Pie chart',
  quadrantChart: 'Quadrant chart',
  requirementDiagram: 'Requirement diagram',
  gitGraph: 'Git graph',
  mindmap: 'Mindmap',
  timeline: 'Timeline',
  sankey: 'Sankey diagram',
  'sankey-beta': 'Sankey diagram',
  xychart: 'XY chart',
  'xychart-beta': 'XY chart',
  block: 'Block diagram',
  'block-beta': 'Block diagram',
  packet: 'Packet diagram',
  'packet-beta': 'Packet diagram',
  kanban: 'Kanban board',
  architecture: 'Architecture diagram',
  'architecture-beta': 'Architecture diagram',
};

/** What kind of diagram a source is, in words for people. */
export function diagramLabel(code: string): string {
  let isFrontMatter = false;
  for (const line of code.split('\n').map((text) => text.trim())) {
    // Each `---` line opens or closes the front matter, so `title: x` between two of them is not
    // taken for a keyword.
    if (line === '---') isFrontMatter = !isFrontMatter;
    else if (!isFrontMatter && line !== '' && !line.startsWith('%%')) {
      // Stops at a space, colon, semicolon or brace: `pie title Pets` gives `pie`.
      const keyword = /^[^\s:;{]*/.exec(line)?.[0] ?? '';
      if (keyword.startsWith('C4')) return 'C4 diagram';
      // `constructor` is inherited by the table, not its own key, and must not count as a label.
      return Object.hasOwn(labels, keyword) ? (labels[keyword] ?? 'Diagram') : 'Diagram';
    }
  }
  return 'Diagram';
}
