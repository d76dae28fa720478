// The service writes symbols as codes in angle brackets.

const symbols = new Map(
  Object.entries({
    FDIA: 'Ø',
    TLOC: '⌖',
    FPM: '±',
    FDEG: '°',
    TINY: 'µ',
    TINC: '∠',
    TCIR: '◯',
    TCON: '◎',
    TCIL: '⌭',
    TPAR: '//',
    TPER: '⊥',
    TSIM: '⌯',
    TOST: '⌰',
    TRET: '—',
    TPLA: '⏥',
    TLQU: '⌒',
    TOSC: '↗',
    TSQU: '⌓',
    CNS: '∨',
    CNB: '⌴',
    DEP: '↧',
    CELI: '℄',
    FOM: 'Ω',
    CRCE: 'Ⓔ',
    FRST: 'Ⓕ',
    TLMC: 'Ⓛ',
    TRPO: 'Ⓟ',
    MAXM: 'Ⓜ',
    TRFS: 'Ⓢ',
    TANPL: 'Ⓣ',
    LSEQ: '≤',
    GREQ: '≥',
    THPR: 'M',
    SLOP: '⌳',
    SEDR: '⌲',
    UPTR: '△',
    FSQ: '□',
    STTOL: '<ST>',
    INBTW: '↔',
    UNEQ: 'Ⓤ',
    PTPL: '<SF>',
    COFE: '<CF>',
    INDE: 'Ⓘ',
    RESH: '▷',
    LETR: '◁',
    CRCR: 'Ⓡ',
    MSYA: 'Ⓐ',
    TWPS: '<LP>',
    LTRFS: '<LS>',
    GASSO: '<GG>',
    XASSO: '<GX>',
    NASSO: '<GN>',
    CFDIA: '<CC>',
    AFDIA: '<CA>',
    VFDIA: '<CV>',
    XTRFS: '<SX>',
    NTRFS: '<SN>',
    ATRFS: '<SA>',
    MTRFS: '<SM>',
    OTRFS: '<SO>',
    RTRFS: '<SR>',
  }),
);

/** The symbol of a code such as "<FDIA>". Anything else comes back without its white space. */
export function getToleranceSymbol(code: string): string {
  const plain = code.replace(/\s/g, '');
  const [, name = ''] = /^<(\w+)>$/.exec(plain) ?? [];
  return symbols.get(name) ?? plain;
}

/** What stands beside a tolerance in the same cell: a diameter, a material condition. */
const besideValues = /<(?:FDIA|CRCE|FRST|TLMC|MAXM|TRPO|TRFS|TANPL|UNEQ|INBTW)>/g;

export const withSymbols = (text: string): string => text.replace(besideValues, getToleranceSymbol);
