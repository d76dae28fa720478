// Drafting symbols that many phones have no letter for, or show as a coloured picture. Each is drawn with a pen on a
// square of 100, which stands on the line of the text.

const circle = (x: number, y: number, r: number) =>
  `M${x + r} ${y}A${r} ${r} 0 1 1 ${x - r} ${y}A${r} ${r} 0 1 1 ${x + r} ${y}`;

const paths: Readonly<Record<string, string>> = {
  '⌖': `M12-36H88M50-74V2${circle(50, -36, 22)}`,
  '◎': circle(50, -36, 36) + circle(50, -36, 18),
  '◯': circle(50, -36, 34),
  '⌭': `M15-5L51-67M49-5L85-67${circle(50, -36, 15)}`,
  '⌯': 'M26-58H74M10-36H90M26-14H74',
  '⌰': 'M10 0L46-62M42-38L46-62L27-48M10 0H46L82-62M78-38L82-62L63-48',
  '↗': 'M26 0L74-64M70-38L74-64L50-52',
  '⏥': 'M6-8H66L94-64H34Z',
  '⌒': 'M10-16A40 40 0 0 1 90-16',
  '⌓': 'M10-16A40 40 0 0 1 90-16Z',
  '⊥': 'M12-2H88M50-2V-72',
  '∠': 'M90-2H10L76-62',
  '∨': 'M14-66L50-2L86-66',
  '⌴': 'M12-58V-4H88V-58',
  '↧': 'M16-72H84M50-72V0M32-24L50 0L68-24',
  '℄': 'M74-62A32 32 0 1 0 74-22M52-66V8H86',
  '⌲': 'M4-36H96M20-60V-12L82-36Z',
  '⌳': 'M4-12H96M16-12V-52L86-12',
  '△': 'M10-4H90L50-72Z',
  '□': 'M14-70H84V0H14Z',
  '▷': 'M18-72V0L84-36Z',
  '◁': 'M82-72V0L16-36Z',
  '↔': 'M8-36H92M28-56L8-36L28-16M72-56L92-36L72-16',
};

const [firstRound, lastRound] = ['Ⓐ', 'Ⓩ'].map(letter => letter.charCodeAt(0)) as [number, number];

/** What is drawn for a character: a path, a letter in it, or undefined for one that fonts have. */
export function symbolOf(character: string): { path: string; letter?: string } | undefined {
  const path = paths[character];
  if (path) return { path };
  const code = character.charCodeAt(0);
  if (code < firstRound || code > lastRound) return undefined;
  return { path: circle(50, -36, 43), letter: String.fromCharCode(65 + code - firstRound) };
}
