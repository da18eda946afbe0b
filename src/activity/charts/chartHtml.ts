import script from './chartPage.ts?page';

/** The document on which the charts are drawn. */
export const buildActivityChartHtml = (): string => `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, user-scalable=no">
<style>
html, body { margin: 0; background: transparent; overflow: hidden; font-family: sans-serif; -webkit-tap-highlight-color: transparent; }
body { transform-origin: 0 0; }
#plots { position: relative; }
#plots:focus-visible { outline: 2px solid Highlight; outline-offset: -2px; border-radius: 6px; }
canvas { display: block; touch-action: pan-y; -webkit-user-select: none; user-select: none; }
#cursor { position: absolute; left: 0; top: 0; }
#strip { display: none; margin-top: 6px; }
</style>
</head>
<body>
<div id="plots" role="slider" tabindex="0" aria-valuemin="0"><canvas id="plot"></canvas><canvas id="cursor"></canvas></div>
<canvas id="strip"></canvas>
<script>${script}</script>
</body>
</html>`;
