package com.example.intranet;

import android.content.Intent;
import androidx.core.content.ContextCompat;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Lets what the app plays go on while another app or the locked screen covers it. */
@CapacitorPlugin(name = "Playback")
public class PlaybackPlugin extends Plugin {

    @PluginMethod
    public void start(PluginCall call) {
        Intent service = service().putExtra(PlaybackService.TITLE, call.getString("title"));
        run(call, () -> ContextCompat.startForegroundService(getContext(), service));
    }

    /** The service ends itself: one that is stopped before its notice has shown takes the app down with it. */
    @PluginMethod
    public void stop(PluginCall call) {
        run(call, () -> getContext().startService(service().setAction(PlaybackService.STOP)));
    }

    private Intent service() {
        return new Intent(getContext(), PlaybackService.class);
    }

    private void run(PluginCall call, Runnable order) {
        try {
            order.run();
            call.resolve();
        } catch (IllegalStateException e) {
            call.reject("Android takes no such orders from an app out of sight", e);
        }
    }
}
