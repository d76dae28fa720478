/** The endings of the files that the service reads. */
const formats = ['stp', 'step', 'igs', 'iges', 'stl', 'obj'] as const;
export type Format = (typeof formats)[number];

const endsIn = (name: string, format: string) => name.toLowerCase().endsWith(`.${format}`);

export const formatOf = (name: string): Format | undefined => formats.find(format => endsIn(name, format));
export const isArchive = (name: string): boolean => endsIn(name, 'zip');
export const isPdf = (name: string): boolean => endsIn(name, 'pdf');
/** Materials are read with the model that uses them. What macOS packs beside each file begins with "._". */
export const isUseful = (name: string): boolean =>
  !name.startsWith('._') && (formatOf(name) !== undefined || endsIn(name, 'mtl'));
