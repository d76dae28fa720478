// Most pieces stay the same from one step of a dragging finger to the next, so what is worked out of them is remembered.
export function remembered<Piece extends object, Result>(
  work: (piece: Piece) => Result,
): (piece: Piece) => Result {
  const results = new WeakMap<Piece, { readonly result: Result }>();
  return piece => {
    const known = results.get(piece) ?? { result: work(piece) };
    results.set(piece, known);
    return known.result;
  };
}
