/**
 * Holds a complete HTML page as one string, with its styles and script inline. The two arrays are
 * written into that script as JSON when the module loads, and from then on the page works by
 * itself in the browser. It draws the chart once, then fills the table, and fills it again on each
 * input with the months whose name contains the typed text. Colours come from CSS variables that
 * the page does not define, so they are left to whatever shows it.
 */
const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug'];
/**
 * Matched with the months by position, so both lists need the same length. The chart scales to a
 * fixed 400: 388 gives a bar 145.5 high that starts at 9.5. The label for screen readers repeats
 * the first and last figures as plain text and has to be changed along with them.
 */
const revenue = [214, 232, 268, 259, 301, 322, 347, 388];

/** A page worth seeing: a chart, a table that a field filters, and a link. */
export const SAMPLE_PAGE = `<!doctype html>
<html lang="en">
<head>
<title>Revenue by month</title>
<style>
  h2 { font-size: 14px; font-weight: 600; margin: 0 0 12px }
  svg { display: block; width: 100%; height: 180px; overflow: visible }
  svg text { fill: var(--muted-foreground); font-size: 12px }
  label { display: block; margin: 20px 0 8px; color: var(--muted-foreground); font-size: 12px }
  input { font: inherit; color: inherit; background: transparent; border: 1px solid var(--border); border-radius: 8px; padding: 6px 10px; width: 200px }
  table { width: 100%; border-collapse: collapse; margin-top: 12px }
  th, td { text-align: left; padding: 6px 0; border-top: 1px solid var(--border); font-variant-numeric: tabular-nums }
  th { font-weight: 500; color: var(--muted-foreground) }
  td:last-child, th:last-child { text-align: right }
  a { color: var(--info) }
</style>
</head>
<body>
<h2>Revenue by month, in thousands of euros</h2>
<svg id="chart" role="img" aria-label="Revenue grows from 214 in January to 388 in August"></svg>
<label for="filter">Filter the months</label>
<input id="filter" placeholder="Name of a month">
<table><thead><tr><th>Month</th><th>Revenue</th></tr></thead><tbody id="rows"></tbody></table>
<p><a href="https://example.com/report">How the figures are counted</a></p>
<script>
  const months = ${JSON.stringify(months)};
  const revenue = ${JSON.stringify(revenue)};
  const chart = document.getElementById('chart');
  const width = 100 / months.length;
  chart.innerHTML = months.map((month, index) => {
    const height = revenue[index] / 400 * 150;
    return '<rect x="' + index * width + '%" y="' + (155 - height) + '" width="' + width * 0.7 + '%" height="' + height +
      '" rx="3" fill="var(--chart-1)"/><text x="' + index * width + '%" y="175">' + month + '</text>';
  }).join('');
  const filter = document.getElementById('filter');
  const show = () => {
    const wanted = filter.value.trim().toLowerCase();
    document.getElementById('rows').innerHTML = months.map((month, index) =>
      month.toLowerCase().includes(wanted) ? '<tr><td>' + month + '</td><td>' + revenue[index] + '</td></tr>' : '').join('');
  };
  filter.oninput = show;
  show();
</script>
</body>
</html>`;
