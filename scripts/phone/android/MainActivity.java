package com.volmera.app;

import android.content.Intent;
import android.net.Uri;
import android.os.Bundle;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {
    @Override
    protected void onCreate(Bundle savedInstanceState) {
        initialPlugins.add(PhoneModule.class);
        initialPlugins.add(PagesWithoutCamera.class);
        super.onCreate(savedInstanceState);
    }

    /** A file that is shared with the app arrives like one that is opened with it. */
    @Override
    protected void onNewIntent(Intent intent) {
        if (Intent.ACTION_SEND.equals(intent.getAction())
                && intent.getParcelableExtra(Intent.EXTRA_STREAM) instanceof Uri file) {
            intent = new Intent(Intent.ACTION_VIEW, file);
        }
        super.onNewIntent(intent);
    }
}
