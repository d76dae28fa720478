import { picture } from '../../common/picture.ts';

type Props = { address?: string; className?: string };

/** The picture of a project or document. A default one stands for what has none, or none yet. */
export function Thumbnail({ address, className }: Props) {
  const known = address && address !== 'unset';
  return (
    <img
      className={className}
      src={known ? address : picture('moren1.png')}
      alt=""
      loading="lazy"
      decoding="async"
    />
  );
}
