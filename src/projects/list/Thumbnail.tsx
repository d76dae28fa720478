import { useState } from 'react';
import { picture } from '../../common/picture.ts';

type Props = {
  /** An empty address stands for the default picture. Without one the place stays blank until the picture is known. */
  address?: string;
  className?: string;
};

/** The picture of a project or document, or the default one where it can't be loaded. */
export function Thumbnail({ address, className }: Props) {
  const [lost, setLost] = useState('');
  // While the list loads anew, the picture is unknown for a moment. The old one stays until then.
  const [known, setKnown] = useState(address);
  if (address !== undefined && address !== known) setKnown(address);
  if (known === undefined) return <span className={className} />;
  return (
    <img
      className={className}
      src={known && known !== lost ? known : picture('moren1.png')}
      onError={() => setLost(known)}
      alt=""
      loading="lazy"
      decoding="async"
    />
  );
}
